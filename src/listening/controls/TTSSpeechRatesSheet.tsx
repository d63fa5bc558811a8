/*
 * Draws the sheet where a listener picks the playback rate and shifts the marking of spoken words
 * in time. Neither part keeps state of its own: both read the stored preferences through hooks and
 * send each tap back to them, so the selected row and the number change only once the stored value
 * does. The rate comes from the listening settings, while the offset is stored for the document
 * being played.
 */
import { StyleSheet, TouchableOpacity, View } from 'react-native'
import { SubMenu } from '#/foundations/screenEnums'
import { logFailure } from '#/listening/logFailure'
import { ttsController } from '#/listening/player/ttsController'
import {
  PlaybackRates,
  setDocumentTTSWordTrackingOffset,
  textToSpeechDefaultPlaybackRate,
  useTtsSettings,
  useWordBoundaryOffset,
} from '#/listening/preferences'
import { globalState } from '#/store/state/globalState'
import { List } from '#/ui/list/List'
import { ListDivider } from '#/ui/list/ListDivider'
import { ChoiceItem } from '#/ui/sheet/ChoiceItem'
import { TitledSheet } from '#/ui/sheet/TitledSheet'
import { SheetThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'

const OFFSET_STEP_MS = 100
const BY_TAP = { userInteraction: 'tap' } as const

export function TTSSpeechRatesSheet() {
  // While there are no settings, or none with a rate, the row of the default rate shows as
  // selected.
  const currentRate = useTtsSettings()?.playbackRate ?? textToSpeechDefaultPlaybackRate
  return (
    <TitledSheet sheet={SubMenu.TtsSpeechRates} title="Playback Rate" openHeight={500}>
      <List>
        {PlaybackRates.map((rate) => (
          <ChoiceItem
            key={rate}
            label={String(rate)}
            isSelected={rate === currentRate}
            onPress={() =>
              void ttsController.setPlaybackRatePreference(rate, BY_TAP).catch(logFailure)
            }
          />
        ))}
      </List>
      <ListDivider label="Word tracking offset" />
      <WordTrackingOffset />
    </TitledSheet>
  )
}

function WordTrackingOffset() {
  const theme = useTheme()
  const docId = globalState(({ tts }) => tts?.playingDocId)
  const offset = useWordBoundaryOffset(docId)
  // The step carries its own sign and is added to the offset of this render: at 0ms, a tap on "-"
  // stores 0 + -100 = -100. With no document playing the tap does nothing, as there is no document
  // to store the offset for.
  const renderButton = (sign: string, label: string, step: number) => (
    <TouchableOpacity
      role="button"
      aria-label={label}
      style={styles.button}
      onPress={() => docId && void setDocumentTTSWordTrackingOffset(docId, offset + step, BY_TAP)}
    >
      <SheetThemedText size={28}>{sign}</SheetThemedText>
    </TouchableOpacity>
  )
  return (
    <List>
      <View style={[styles.row, { backgroundColor: theme.listItemBackground }]}>
        {renderButton('-', 'Mark earlier words', -OFFSET_STEP_MS)}
        <SheetThemedText size={17}>{`${offset}ms`}</SheetThemedText>
        {renderButton('+', 'Mark later words', OFFSET_STEP_MS)}
      </View>
    </List>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  button: { width: 56, height: 56, alignItems: 'center', justifyContent: 'center' },
})
