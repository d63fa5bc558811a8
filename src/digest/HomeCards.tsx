/*
 * Shows the cards at the top of Home that lead to the daily digest and the daily review. HomeCards
 * picks the cards from the global state, and each card reads what else it needs and hands icon,
 * text and action to HomeCard, which draws them all alike. The digest card has three forms:
 * waiting for its view, unfinished with a count, and done. Presses either navigate or call the
 * digest state functions, and the cards keep no state of their own.
 */
import { useNavigation } from '@react-navigation/native'
import { LinearGradient } from 'expo-linear-gradient'
import { sum } from 'lodash-es'
import type { ReactNode } from 'react'
import { StyleSheet, TouchableOpacity, View } from 'react-native'
import { useGoneDocuments } from '#/digest/daily/useGoneDocuments'
import { disableDailyDigestHomeNudge, toggleDailyDigest } from '#/digest/dailyDigestState'
import { Spacing } from '#/foundations/layout/spacing'
import { useTodaysDailyDigestFilteredView } from '#/store/lists/filteredViewHooks'
import { globalState } from '#/store/state/globalState'
import { useIsStaffProfile } from '#/store/state/updateState'
import { IconButton } from '#/ui/IconButton'
import {
  CheckIcon,
  ChevronRightIcon,
  CloseIcon,
  DigestIcon,
  DoneIcon,
  ReviewIcon,
} from '#/ui/icons/icons'
import { type Drawing, SvgIcon } from '#/ui/SvgIcon'
import { ThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'

const FRAME_COLORS = ['rgba(67, 203, 255, 1)', 'rgba(151, 8, 204, 1)'] as const

/** The ways to the daily routines, above the rows of Home. */
export function HomeCards() {
  // Undefined while there are no digest settings, which counts as not enabled.
  const isEnabled = globalState(({ persistent }) => persistent.settings.digest?.enabled)
  // Offered until the flag is set, so a missing flag shows the card. It matters only while the
  // digest is off.
  const isOffered = globalState(({ client }) => !client.dailyDigestHomeNudgeDisabled)
  const wantsReview = globalState(({ client }) => client.showDailyReview)
  const isStaff = useIsStaffProfile()
  return (
    <>
      {isEnabled ? <DailyDigestCard /> : isOffered ? <EnableDailyDigestCard /> : null}
      {isStaff && wantsReview ? <DailyReviewCard /> : null}
    </>
  )
}

/**
 * The hooks all run before the early return, since React needs them in the same order on each
 * render. That is why useGoneDocuments is also called while there is no view yet.
 */
function DailyDigestCard() {
  const navigation = useNavigation()
  const theme = useTheme()
  const view = useTodaysDailyDigestFilteredView()
  const goneCount = useGoneDocuments(view)?.length ?? 0
  const isDone = globalState(({ persistent }) => Boolean(persistent.dailyDigestProgress?.done))
  // Without onPress the card is disabled, so nobody can open a digest that has no view.
  if (!view) {
    return <HomeCard icon={DigestIcon} text="Your daily digest is generating..." />
  }
  // The count adds up the finite numbers in extraData, takes off the gone documents and stops at
  // 0: values of 5, 3 and "x" with 2 gone show 6, and with 10 gone show 0. Once the digest is
  // done, a tick replaces the count and the frame turns plain, but the card can still be pressed.
  return (
    <HomeCard
      icon={isDone ? DoneIcon : DigestIcon}
      text="Daily Digest"
      isPlain={isDone}
      onPress={() => navigation.navigate('DailyDigest')}
      status={
        isDone ? (
          <View role="img" aria-label="Digest done">
            <SvgIcon svg={CheckIcon} color={theme.iconSecondary} />
          </View>
        ) : (
          <>
            <ThemedText secondary size={15}>
              {Math.max(
                0,
                sum(Object.values(view.extraData ?? {}).filter(Number.isFinite)) - goneCount,
              )}
            </ThemedText>
            <SvgIcon svg={ChevronRightIcon} color={theme.digestNavButton} />
          </>
        )
      }
    />
  )
}

/**
 * The close button is passed as a child and not as status, so it sits outside the pressable row
 * and hiding the card does not also enable the digest.
 */
function EnableDailyDigestCard() {
  return (
    <HomeCard icon={DigestIcon} text="Enable daily digest" onPress={() => void toggleDailyDigest()}>
      <IconButton
        secondary
        aria-label="Hide the daily digest"
        style={styles.close}
        onPress={() => void disableDailyDigestHomeNudge()}
      >
        <SvgIcon svg={CloseIcon} />
      </IconButton>
    </HomeCard>
  )
}

function DailyReviewCard() {
  const navigation = useNavigation()
  return (
    <HomeCard
      icon={ReviewIcon}
      text="Daily review"
      onPress={() => navigation.navigate('DailyReview')}
    />
  )
}

interface HomeCardProps {
  icon: Drawing
  text: string
  /**
   * Leaving it out disables the row.
   */
  onPress?: () => void
  isPlain?: boolean
  /** At the right end, and part of what is pressed. */
  status?: ReactNode
  /** A control of its own, beside what is pressed. */
  children?: ReactNode
}

/**
 * The frame is a gradient with 1 point of padding, and the opaque inside covers all but that edge.
 * A plain card passes the same color twice, because the gradient takes at least two.
 */
function HomeCard({ icon, text, onPress, isPlain, status, children }: HomeCardProps) {
  const { backgroundPrimary, borderSecondary, iconSecondary } = useTheme()
  return (
    <LinearGradient
      colors={isPlain ? [borderSecondary, borderSecondary] : FRAME_COLORS}
      start={{ x: 0, y: -1 }}
      end={{ x: 1, y: 2 }}
      style={styles.frame}
    >
      <View style={[styles.inside, { backgroundColor: backgroundPrimary }]}>
        <TouchableOpacity role="button" disabled={!onPress} onPress={onPress} style={styles.row}>
          <SvgIcon svg={icon} color={iconSecondary} />
          <ThemedText size={15} numberOfLines={1} style={styles.text}>
            {text}
          </ThemedText>
          {status}
        </TouchableOpacity>
        {children}
      </View>
    </LinearGradient>
  )
}

/**
 * The inner radius is the outer one less the padding, 8 - 1 = 7, which keeps the edge even around
 * the corners. The text takes the spare width and so pushes the status to the right end.
 */
const styles = StyleSheet.create({
  frame: {
    marginTop: 12,
    marginHorizontal: Spacing.baseHorizontalMargin,
    padding: 1,
    borderRadius: 8,
  },
  inside: { flexDirection: 'row', borderRadius: 7 },
  row: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    paddingLeft: 16,
    paddingRight: 11,
    paddingVertical: 12,
  },
  text: { flex: 1, marginLeft: 16, fontWeight: '600' },
  close: { paddingVertical: 0, paddingHorizontal: 11 },
})
