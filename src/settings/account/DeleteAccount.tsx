/*
 * Offers to erase the content of one product or to delete the whole account; a build flag can hide
 * the first. Either button only opens a question, and its destructive answer sends the request.
 * Once the server has agreed, both ways end alike: changes still waiting on the device are dropped
 * and the user is signed out.
 */
import { StyleSheet, View } from 'react-native'
import { isHarrowin } from '#/foundations/build/environmentFlags'
import { showAlert } from '#/platform/alerts'
import { requestServer } from '#/settings/requestServer'
import { ActionRow, SettingsScreen } from '#/settings/SettingsScreen'
import { logout } from '#/sign-in/session/logout'
import { toastFailedRequest } from '#/store/toastFailedRequest'
import { discardUnsentChanges } from '#/syncing/foreground/unsentChanges'
import { List } from '#/ui/list/List'
import { ThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'

/**
 * Shown both on the screen and in the question, so that the two can't disagree.
 */
const ACCESS_STAYS = 'Access to Corvalen and Corvalen Ombrel will be retained.'
const ACCESS_ENDS = 'Access to Corvalen and Corvalen Ombrel will be revoked.'
/**
 * Has no full stop because it also stands in mid-sentence; whoever uses it adds one.
 */
const EVERYTHING =
  'documents, highlights, tags, notes, preferences, statistics, and any other information associated with your account'

/**
 * The order matters: the device gives up its unsent changes only after the server has accepted the
 * request. Thanks to finally, the logout follows even if discarding them fails. The purpose is a
 * verb phrase that completes "Failed to", as in "Failed to delete account".
 */
async function removeAndSignOut(path: string, purpose: string): Promise<void> {
  try {
    await requestServer(path, { method: 'POST' })
  } catch (error) {
    // The return keeps people signed in, with their unsent changes, when the request fails, so
    // they can try again.
    toastFailedRequest(`Failed to ${purpose}`, error)
    return
  }
  // They would bring back some of what was erased.
  await discardUnsentChanges().finally(() => logout())
}

const eraseOmbrelContent = () => removeAndSignOut('/ombrel/delete_account', 'erase Ombrel content')
const deleteAccount = () => removeAndSignOut('/api/delete_account/', 'delete account')

/**
 * The loss continues the sentence "permanent loss of your", so it has to start with a noun and
 * bring its own full stop. Cancel has no handler, and nothing is sent unless the other button is
 * pressed.
 */
const askFirst = (question: string, loss: string, text: string, onPress: () => void) =>
  showAlert(
    question,
    `This will result in the permanent loss of your ${loss}\nThis action cannot be undone.`,
    [
      { text: 'Cancel', style: 'cancel' },
      { text, style: 'destructive', onPress },
    ],
  )

const eraseOmbrelContentConfirm = () =>
  askFirst(
    'Are you sure you want to erase all Ombrel content?',
    `Ombrel documents, tags, notes, preferences, and statistics. ${ACCESS_STAYS}`,
    'Erase Ombrel content',
    eraseOmbrelContent,
  )

const deleteAccountConfirm = () =>
  askFirst(
    'Are you sure you want to delete your Corvalen Account?',
    `${EVERYTHING}. ${ACCESS_ENDS}`,
    'Delete my Corvalen account',
    deleteAccount,
  )

export const DeleteAccount = () => (
  <SettingsScreen title="Manage account">
    {isHarrowin() ? null : (
      <List>
        <Warning
          title="Erase Ombrel content"
          paragraphs={[
            'Permanently erase all of your saved content and reset Ombrel to its default state.',
            ACCESS_STAYS,
          ]}
        />
        <ActionRow
          title="Erase Ombrel content"
          color="textError"
          isCentered
          onPress={eraseOmbrelContentConfirm}
        />
      </List>
    )}
    <List>
      <Warning
        title="Delete Corvalen Account"
        paragraphs={[`Permanently delete your Corvalen Account with ${EVERYTHING}.`, ACCESS_ENDS]}
      />
      <ActionRow
        title="Delete my Corvalen Account"
        color="textError"
        isCentered
        onPress={deleteAccountConfirm}
      />
    </List>
  </SettingsScreen>
)

/**
 * The paragraphs serve as their own keys, so no two in one warning may be the same.
 */
function Warning({ title, paragraphs }: { title: string; paragraphs: string[] }) {
  const theme = useTheme()
  return (
    <View style={[styles.warning, { backgroundColor: theme.listItemBackground }]}>
      <ThemedText role="heading" size={17} style={styles.title}>
        {title}
      </ThemedText>
      {paragraphs.map((text) => (
        <ThemedText key={text} size={15} style={styles.paragraph}>
          {text}
        </ThemedText>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  warning: { padding: 16, gap: 8, marginBottom: 1 },
  title: { fontWeight: '600' },
  paragraph: { lineHeight: 21 },
})
