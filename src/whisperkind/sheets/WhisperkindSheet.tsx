/*
 * Holds what the assistant's sheets share: the titled frame, the rule for which prompts are
 * listed, and the list itself. No prompt is run here; a row hands its prompt to `onPress`, and the
 * sheet that passed it decides what follows.
 */
import type { ReactNode } from 'react'
import { StyleSheet } from 'react-native'
import type { Prompt } from '#/foundations/promptTypes'
import type { SubMenu } from '#/foundations/screenEnums'
import { List } from '#/ui/list/List'
import { ListItem } from '#/ui/list/ListItem'
import { TitledSheet } from '#/ui/sheet/TitledSheet'
import { SheetThemedText } from '#/ui/text/ThemedText'

interface WhisperkindSheetProps {
  sheet: SubMenu
  openHeight?: number
  children: ReactNode
}

/** The frame of the assistant's three sheets. */
export function WhisperkindSheet({ sheet, openHeight = 350, children }: WhisperkindSheetProps) {
  return (
    <TitledSheet sheet={sheet} title="Whisperkind" rightButtonText="Cancel" openHeight={openHeight}>
      {children}
    </TitledSheet>
  )
}

/**
 * A prompt that says nothing about `isEnabled` is listed; only an explicit false hides it.
 */
export const isListed = ({ isEnabled }: Prompt): boolean => isEnabled !== false

export function PromptList({
  prompts,
  onPress,
}: {
  prompts: Prompt[]
  onPress: (prompt: Prompt) => void
}) {
  return (
    <List>
      {prompts.map((prompt) => (
        // A person may give two of their own prompts one title.
        <ListItem key={`${prompt.title} ${prompt.position}`} onPress={() => onPress(prompt)}>
          <SheetThemedText size={17} numberOfLines={1} style={styles.title}>
            {prompt.title}
          </SheetThemedText>
        </ListItem>
      ))}
    </List>
  )
}

const styles = StyleSheet.create({ title: { flex: 1, lineHeight: 24 } })
