/*
 * Draws the panels that stand over the place of a video: one for an error of the player, one for a
 * device without a connection. Both hand their words, icon and height to one shared layout, so
 * they differ in content alone. The error panel picks its words by the reason it is given and, for
 * one reason, adds a link that opens the video's own page. Trouble with that link is reported and
 * not shown to the reader.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { KNOWN_ERROR_REASONS } from '#/foundations/documents/documentEnums'
import { createError } from '#/foundations/errors'
import { canOpenUrl } from '#/foundations/text/canOpenUrl'
import { captureMessage } from '#/platform/crashReporter'
import { GlobeIcon, WarningIcon } from '#/ui/icons/icons'
import { openUrl } from '#/ui/openUrl'
import { type Drawing, SvgIcon } from '#/ui/SvgIcon'
import { ThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'

/** What stands in the place of a player that doesn't play. */

type KnownReason = (typeof KNOWN_ERROR_REASONS)[number]

const TRY_LATER = 'Please try again later.'

/**
 * The keys are tied to the list of known reasons: a reason added there without words here fails to
 * compile.
 */
const YouTubeErrorInfo: Record<KnownReason | 'unknown', { title: string; subtext: string }> = {
  invalid_parameter: { title: 'Invalid parameter', subtext: TRY_LATER },
  HTML5_error: { title: 'An error occurred', subtext: TRY_LATER },
  video_not_found: { title: 'Video not found', subtext: TRY_LATER },
  embed_not_allowed: {
    title: 'Video unavailable',
    subtext: 'Playback on other websites has been disabled by the video owner',
  },
  unknown: { title: 'Error loading YouTube video', subtext: TRY_LATER },
}

/**
 * The cast only satisfies the parameter type of includes; the check itself runs on whatever string
 * comes in.
 */
const isValidYouTubeErrorReason = (reason: string): reason is KnownReason =>
  KNOWN_ERROR_REASONS.includes(reason as KnownReason)

export function YoutubePlayerErrorView({
  height,
  reason,
  ytVideoId,
}: {
  height: number
  reason: string
  ytVideoId: string
}) {
  const theme = useTheme()
  // A reason outside the list, say 'timeout', takes the 'unknown' entry, so info is defined for
  // every string.
  const info = YouTubeErrorInfo[isValidYouTubeErrorReason(reason) ? reason : 'unknown']
  return (
    <Notice {...info} icon={WarningIcon} height={height}>
      {reason === 'embed_not_allowed' ? (
        <ThemedText
          role="link"
          style={[styles.link, { color: theme.textInteractive }]}
          onPress={() => void openWatchPage(ytVideoId)}
        >
          Watch on YouTube
        </ThemedText>
      ) : null}
    </Notice>
  )
}

export const YoutubePlayerOfflineView = ({ height }: { height: number }) => (
  <Notice
    icon={GlobeIcon}
    title="No internet connection"
    subtext="Youtube videos require an internet connection."
    height={height}
  />
)

/**
 * The press handler drops this promise, so failures of the check and of the opening are caught
 * here instead of becoming unhandled rejections.
 */
async function openWatchPage(videoId: string): Promise<void> {
  // Encoding keeps the id one parameter: 'a&b' becomes 'a%26b' and can't begin a second one.
  const url = `https://www.youtube.com/watch?v=${encodeURIComponent(videoId)}`
  try {
    if (await canOpenUrl(url)) {
      await openUrl(url)
    } else {
      captureMessage(`User tried to open not supported url: ${url}`)
    }
  } catch (error) {
    const { name, message } = createError(error)
    captureMessage(`Error while opening url: ${name} : ${message}`)
  }
}

function Notice({
  icon,
  title,
  subtext,
  height,
  children,
}: {
  icon: Drawing
  title: string
  subtext: string
  height: number
  children?: ReactNode
}) {
  const theme = useTheme()
  // Positioned absolutely without a bottom edge, the panel takes its height from the caller and
  // pushes nothing else aside.
  return (
    <View style={[styles.notice, { height, backgroundColor: theme.ombrelBackground }]}>
      <SvgIcon svg={icon} color={theme.iconFaint} width={80} height={80} />
      <ThemedText role="heading" style={styles.title}>
        {title}
      </ThemedText>
      <ThemedText style={[styles.subtext, { color: theme.secondaryText }]}>{subtext}</ThemedText>
      {children}
    </View>
  )
}

const styles = StyleSheet.create({
  notice: {
    position: 'absolute',
    top: 0,
    left: 0,
    right: 0,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 24,
  },
  title: { marginTop: 24, fontSize: 20, lineHeight: 25, fontWeight: '600' },
  subtext: { marginTop: 8, fontSize: 15, lineHeight: 20, textAlign: 'center' },
  link: {
    marginTop: 5,
    fontSize: 15,
    lineHeight: 24,
    fontWeight: 'bold',
    textDecorationLine: 'underline',
  },
})
