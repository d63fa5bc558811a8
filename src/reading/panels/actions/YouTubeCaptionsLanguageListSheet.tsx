/*
 * Lists the caption languages of the focused video and ticks the current one. Choosing a language
 * saves a new document for the same address, starts polling for its transcript, opens that
 * document and then closes the sheet. An error on the way skips the remaining steps and is logged.
 */
import { saveNewYouTubeDocumentWithCaptionsLanguage } from '#/documents/create/createDocument'
import { makeLogger } from '#/foundations/logger'
import { SubMenu } from '#/foundations/screenEnums'
import { useDocumentNavigation } from '#/reading/opening/documentNavigation'
import { useFocusedPartialDocument } from '#/store/documentHooks'
import { setMobileSubmenuOpen } from '#/store/sheets'
import { background } from '#/syncing/gates/background'
import { CheckIcon } from '#/ui/icons/icons'
import { List } from '#/ui/list/List'
import { ListItem } from '#/ui/list/ListItem'
import { SvgIcon } from '#/ui/SvgIcon'
import { TitledSheet } from '#/ui/sheet/TitledSheet'
import { SheetThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'

const logger = makeLogger('YouTubeCaptionsLanguageListSheet')

/** Polls of the server's state while it makes the transcript. */
const POLLS_FOR_TRANSCRIPT = 30

/** Saves the open video once more, with a transcript from the captions of another language. */
export function YouTubeCaptionsLanguageListSheet() {
  return (
    <TitledSheet
      sheet={SubMenu.YouTubeCaptionsLanguageList}
      title="Captions Language"
      openHeight={600}
      scrollAllowance={100}
    >
      <Languages />
    </TitledSheet>
  )
}

function Languages() {
  const theme = useTheme()
  const { navigateToDocById } = useDocumentNavigation()
  const [doc] = useFocusedPartialDocument(['url', 'source_specific_data'])
  // `languages` maps a code to its display name. Both values are undefined while the document or
  // its video data is missing, which the fallback object makes harmless to destructure.
  const { caption_languages: languages, caption_language_code: currentCode } =
    doc?.source_specific_data?.video ?? {}
  const choose = async (code: string) => {
    const { id } = await saveNewYouTubeDocumentWithCaptionsLanguage(doc?.url ?? '', code)
    // Not awaited, so the new document opens while the polling goes on.
    void background.pollLatestState(POLLS_FOR_TRANSCRIPT)
    await navigateToDocById(id)
    // Comes last, so that a failed save or navigation leaves the list in view for another choice.
    await setMobileSubmenuOpen(SubMenu.YouTubeCaptionsLanguageList, false)
  }
  // "Loading..." stands for a document whose languages are not there yet. An empty set of
  // languages shows no rows and no such notice.
  return (
    <List>
      {Object.entries(languages ?? {}).map(([code, name]) => (
        <ListItem
          key={code}
          onPress={() =>
            choose(code).catch((error) =>
              // The sheet stays, with the language that the video still has.
              logger.error('Could not save the video', { error }),
            )
          }
        >
          <SheetThemedText size={17}>{name}</SheetThemedText>
          {code === currentCode ? <SvgIcon svg={CheckIcon} color={theme.iconInteractive} /> : null}
        </ListItem>
      ))}
      {doc && !languages ? (
        <ListItem disabled>
          <SheetThemedText size={17} style={{ color: theme.textDisabled }}>
            Loading...
          </SheetThemedText>
        </ListItem>
      ) : null}
    </List>
  )
}
