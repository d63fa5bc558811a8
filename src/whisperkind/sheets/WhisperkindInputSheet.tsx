/*
 * Asks for the text that a picked prompt needs, fills it into the template and sends the result.
 * `Question` takes the prompt from the store once, as it mounts, and keeps to it. Each change of
 * the text is also written to a note of the account, under a key made of the subject and the
 * template. The same question thus opens with the text again until an answer has come.
 */
import { pickBy } from 'lodash-es'
import { useEffect, useState } from 'react'
import { StyleSheet, TouchableOpacity } from 'react-native'
import { SubMenu } from '#/foundations/screenEnums'
import { accountNote } from '#/store/accountNote'
import { useFocusedPartialDocument } from '#/store/documentHooks'
import { useMobileSubmenuOpen } from '#/store/sheets'
import { focusedHighlightIdState, globalState } from '#/store/state/globalState'
import { createToast } from '#/store/toasts'
import { SendIcon } from '#/ui/icons/icons'
import { SvgIcon } from '#/ui/SvgIcon'
import { TextInputFromEnd } from '#/ui/text/TextInputFromEnd'
import { useTheme } from '#/ui/theming'
import { addGptOutputToNote } from '#/whisperkind/actions/addGptOutputToNote'
import { setPrompt } from '#/whisperkind/gptPrompt'
import { fillInput, getInputLabel } from '#/whisperkind/prompts/inputMarker'
import { useFocusedHighlight } from '#/whisperkind/sheets/useFocusedHighlight'
import { WhisperkindSheet } from '#/whisperkind/sheets/WhisperkindSheet'

/** What was written and has no answer yet, by what it is about and the prompt. The app may end before one comes. */
const getUnanswered = () => accountNote<Record<string, string>>('unansweredQuestions')

const readQuestion = (key: string): string => getUnanswered().read()?.[key] ?? ''

function keepQuestion(key: string, text: string): void {
  const note = getUnanswered()
  // `pickBy` without a test drops empty values, so writing '' removes an entry: { a: 'Why?' } with
  // a new text '' for a becomes {}.
  note.write(pickBy({ ...note.read(), [key]: text }))
}

/** Asks for the text that the picked prompt wants. */
export function WhisperkindInputSheet() {
  const isOpen = useMobileSubmenuOpen(SubMenu.InputGptPrompt)
  // Nothing is mounted while the sheet is closed, so each opening starts a new `Question`, which
  // reads the picked prompt and the kept text afresh.
  return isOpen ? (
    <WhisperkindSheet sheet={SubMenu.InputGptPrompt} openHeight={280}>
      <Question />
    </WhisperkindSheet>
  ) : null
}

function Question() {
  const theme = useTheme()
  const [doc] = useFocusedPartialDocument(['id'])
  const highlight = useFocusedHighlight()
  // As it was picked: the store's is filled in by sending, and cleared by any action that ends meanwhile.
  const [picked] = useState(() => globalState.getState().gptPrompt)
  const [key] = useState(() => {
    const about = focusedHighlightIdState.getState().focusedHighlightId
    // A focused highlight goes before the document. With the template in the key, two prompts
    // about the same highlight keep their texts apart.
    return `${about ?? globalState.getState().focusedDocumentId} ${picked?.prompt}`
  })
  const [text, setText] = useState(() => readQuestion(key))
  const label = getInputLabel(picked?.prompt)

  // As an effect that depends on the label, the toast does not come again with each render. It
  // stands above the early return because hooks may not be skipped.
  useEffect(() => {
    if (!label) {
      createToast({ content: 'No input prompt found', category: 'error' })
    }
  }, [label])
  if (!picked?.prompt || !label) {
    return null
  }

  const { prompt: template, systemPrompt } = picked
  const write = (newText: string) => {
    setText(newText)
    keepQuestion(key, newText)
  }
  const send = async () => {
    // What was prepared for a highlight that has lost the focus is no part of this question.
    const gptPrompt = highlight ? (globalState.getState().gptPrompt ?? picked) : null
    // `gptPrompt` was read before this line and still has the template with its marker; the filled
    // one goes along as `prompt`. The template Explain input("What?") and the text Why give
    // Explain "Why", with the quotes.
    const prompt = setPrompt(fillInput(template, text))
    const isAnswered = await addGptOutputToNote(doc, gptPrompt, highlight, prompt, systemPrompt)
    // The field can be edited while the answer is on its way. If 'Why?' was sent and 'Why now?' is
    // kept by then, the two differ and the newer text stays.
    if (isAnswered && readQuestion(key) === text) {
      keepQuestion(key, '')
    }
  }
  return (
    <>
      <TextInputFromEnd
        multiline
        autoFocus
        placeholder={label}
        value={text}
        onChangeText={write}
        style={styles.field}
      />
      <TouchableOpacity
        role="button"
        aria-label="Send"
        hitSlop={8}
        style={[
          styles.send,
          { backgroundColor: text ? theme.iconInteractive : theme.iconDisabled },
        ]}
        onPress={() => void send()}
      >
        <SvgIcon svg={SendIcon} color={theme.backgroundElevated} width={20} height={20} />
      </TouchableOpacity>
    </>
  )
}

const styles = StyleSheet.create({
  field: { height: 160, marginTop: 6, marginBottom: 4, fontSize: 18, textAlignVertical: 'top' },
  send: {
    width: 36,
    height: 36,
    borderRadius: 18,
    alignSelf: 'flex-end',
    alignItems: 'center',
    justifyContent: 'center',
  },
})
