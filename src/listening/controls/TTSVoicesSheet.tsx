/*
 * Draws the sheet for choosing a voice, at first only in the document's current language and, on
 * request, in all languages. The sheet holds the choice between these two views and resets it on
 * opening; the content below it works out which document is meant and hands the current voice and
 * one pick handler down to the lists. A pick goes to the controller, which stores the voice,
 * overrides the document's language if it differs, and reloads the tracks if something is being
 * played.
 */
import { sortBy } from 'lodash-es'
import { useState } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import { SubMenu } from '#/foundations/screenEnums'
import { getLanguageName } from '#/foundations/text/languageNames'
import { logFailure } from '#/listening/logFailure'
import { ttsController } from '#/listening/player/ttsController'
import {
  betaVoices,
  getTextToSpeechDisplayName,
  isV3Voice,
  KokoroVoices,
  TextToSpeechVoicesByLanguage,
} from '#/listening/voices/catalogue'
import {
  useCurrentTTSLanguageForDoc,
  useCurrentTTSVoiceForDoc,
  useFocusedDocumentId,
} from '#/store/documentHooks'
import { setMobileSubmenuOpen, useMobileSubmenuOpen } from '#/store/sheets'
import { globalState } from '#/store/state/globalState'
import { ChevronLeftIcon, RadioOffIcon, RadioOnIcon, VoiceIcon } from '#/ui/icons/icons'
import { List } from '#/ui/list/List'
import { ListItem } from '#/ui/list/ListItem'
import { SvgIcon } from '#/ui/SvgIcon'
import { TitledSheet } from '#/ui/sheet/TitledSheet'
import { SheetThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'

/** The arrow that hints at more stands at the lower edge of the sheet. */
const HINT_TOP = 266
/**
 * Compared with the window's width: at 395 or more the longer wording of the mark fits beside the
 * language name, while at 390 the shorter one is shown.
 */
const WIDTH_FOR_WHOLE_MARK = 395

/**
 * Built once in `Voices` and spread unchanged through both levels of lists, so that each row
 * compares with the same voice and calls the same handler.
 */
interface VoiceChoice {
  currentVoice: string
  onPick: (language: string, voice: string) => void
}

export function TTSVoicesSheet() {
  const isOpen = useMobileSubmenuOpen(SubMenu.TtsVoices)
  // Lives here and not in `Voices`, because it also feeds the sheet's `contentKey`, which thus
  // changes with the view.
  const [isShowingAll, setIsShowingAll] = useState(false)
  // Not when it closes: the list would change while it slides away.
  const [wasOpen, setWasOpen] = useState(isOpen)
  // Adjusts state during rendering, so React renders again before the old list can be shown. On
  // opening, `isShowingAll && !true` gives false; on closing, `isShowingAll && !false` leaves the
  // view as it was. Storing `wasOpen` first makes the condition false on the next pass, without
  // which this would loop.
  if (isOpen !== wasOpen) {
    setWasOpen(isOpen)
    setIsShowingAll(isShowingAll && !isOpen)
  }
  return (
    <TitledSheet
      sheet={SubMenu.TtsVoices}
      title="Voice"
      openHeight={400}
      scrollAllowance={100}
      contentKey={String(isShowingAll)}
    >
      <Voices isShowingAll={isShowingAll} showAll={() => setIsShowingAll(true)} />
    </TitledSheet>
  )
}

function Voices({ isShowingAll, showAll }: { isShowingAll: boolean; showAll: () => void }) {
  const theme = useTheme()
  const focusedId = useFocusedDocumentId()
  // The document being played comes before the one on the screen, so a pick changes the voice that
  // is heard. The focused document counts only while nothing plays.
  const documentId = globalState(({ tts }) => tts?.playingDocId) ?? focusedId
  const currentLanguage = useCurrentTTSLanguageForDoc(documentId)
  // Measured height of the voice list, 0 until its first layout; it places the arrow below.
  const [height, setHeight] = useState(0)
  // A hook is called inside this object, so it must stay above the early return for all languages:
  // React needs the same hooks in the same order on each render.
  const choice: VoiceChoice = {
    currentVoice: useCurrentTTSVoiceForDoc(documentId),
    onPick(language, voice) {
      // Without a document a tap is ignored and the sheet stays open. Otherwise the sheet closes
      // at once, without waiting for the controller, whose failure is only logged.
      if (documentId) {
        ttsController
          .setVoicePreferenceAndLanguage({ documentId, language, voice, userInteraction: 'tap' })
          .catch(logFailure)
        void setMobileSubmenuOpen(SubMenu.TtsVoices, false)
      }
    },
  }

  if (isShowingAll) {
    return (
      <>
        <SheetThemedText size={16} style={styles.allLanguages}>
          All languages
        </SheetThemedText>
        {sortBy(Object.keys(TextToSpeechVoicesByLanguage), getLanguageName).map((language) => (
          <VoiceOptionsList key={language} language={language} {...choice} />
        ))}
      </>
    )
  }
  // The arrow's margin fills what the list leaves free: a list 200 high gives 266 - 200 = 66,
  // while one 300 high would give -34 and so gets the minimum of 12.
  return (
    <>
      <View onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}>
        <VoiceOptionsList language={currentLanguage} {...choice} />
      </View>
      <View style={[styles.hint, { marginTop: Math.max(12, HINT_TOP - height) }]}>
        <SvgIcon svg={ChevronLeftIcon} color={theme.iconDisabled} />
      </View>
      <List style={styles.more}>
        <ListItem onPress={showAll}>
          <SheetThemedText size={17}>View all languages</SheetThemedText>
        </ListItem>
      </List>
    </>
  )
}

/**
 * Splits a language's voices into four groups by condition. A voice shows exactly once as long as
 * the first two catalogue lists share no voice and hold only "v3" voices, since the last group
 * takes whatever is not "v3".
 */
function VoiceOptionsList({ language, ...choice }: { language: string } & VoiceChoice) {
  // Needed only for the last label: "- Other" makes sense only where a "v3" group stands above it.
  // A language that the catalogue lacks gives an empty list and no groups.
  const voices = TextToSpeechVoicesByLanguage[language] ?? []
  const isKokoro = (voice: string) => KokoroVoices.includes(voice)
  const isBeta = (voice: string) => betaVoices.includes(voice)
  const shared = { language, ...choice }
  return (
    <>
      <ConditionedSubList label="- V8 - Beta" condition={isKokoro} hasMark {...shared} />
      <ConditionedSubList label="- V7" condition={isBeta} hasMark {...shared} />
      <ConditionedSubList
        label=""
        condition={(voice) => isV3Voice(voice) && !isKokoro(voice) && !isBeta(voice)}
        hasMark
        {...shared}
      />
      <ConditionedSubList
        label={voices.some(isV3Voice) ? '- Other' : ''}
        condition={(voice) => !isV3Voice(voice)}
        {...shared}
      />
    </>
  )
}

function ConditionedSubList({
  label,
  condition,
  hasMark = false,
  language,
  currentVoice,
  onPick,
}: {
  label: string
  condition: (voice: string) => boolean
  hasMark?: boolean
  language: string
} & VoiceChoice) {
  const theme = useTheme()
  const voices = TextToSpeechVoicesByLanguage[language]?.filter(condition) ?? []
  // An empty group returns nothing, so that no divider stands without voices below it.
  if (voices.length === 0) {
    return null
  }
  // With an empty label the divider's text would end in a space, which `trim` removes.
  return (
    <>
      <TTSListDivider text={`${getLanguageName(language)} ${label}`.trim()} hasMark={hasMark} />
      <List style={styles.voices}>
        {voices.map((voice) => {
          const name = getTextToSpeechDisplayName(voice)
          // Compares the voice alone, not the language: a voice listed under several languages
          // would show as chosen under each of them.
          const isCurrent = voice === currentVoice
          return (
            <ListItem
              key={voice}
              role="radio"
              aria-checked={isCurrent}
              aria-label={name}
              onPress={() => onPick(language, voice)}
            >
              <SheetThemedText size={17}>{name}</SheetThemedText>
              <SvgIcon
                svg={isCurrent ? RadioOnIcon : RadioOffIcon}
                color={isCurrent ? theme.iconInteractive : theme.iconFaint}
              />
            </ListItem>
          )
        })}
      </List>
    </>
  )
}

/**
 * The text takes all the free width, which pushes the mark, if there is one, to the far edge.
 */
function TTSListDivider({ text, hasMark }: { text: string; hasMark: boolean }) {
  const theme = useTheme()
  const { width } = useWindowDimensions()
  return (
    <View style={styles.divider}>
      <SheetThemedText secondary size={12} style={styles.dividerText}>
        {text}
      </SheetThemedText>
      {hasMark ? (
        <>
          <SvgIcon svg={VoiceIcon} color={theme.textTertiary} width={14} height={14} />
          <SheetThemedText size={12} style={{ color: theme.textTertiary }}>
            {width >= WIDTH_FOR_WHOLE_MARK ? 'Powered by Unreal Speech' : 'Unreal Speech'}
          </SheetThemedText>
        </>
      ) : null}
    </View>
  )
}

const styles = StyleSheet.create({
  allLanguages: { marginTop: 12, fontWeight: '500' },
  hint: { alignSelf: 'center', transform: [{ rotate: '-90deg' }] },
  more: { marginTop: 28 },
  voices: { marginTop: 8 },
  divider: { marginTop: 20, flexDirection: 'row', alignItems: 'center', gap: 4 },
  dividerText: { flex: 1, textTransform: 'uppercase' },
})
