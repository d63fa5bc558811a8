/*
 * Lets the person change the name part of the import email addresses. Typing goes through
 * NameField into useEditedName, the sheet reads it back, useNameCheck asks whether the name
 * exists, and judgeName weighs the name, the current one and the latest answer to give isTaken and
 * canSave. Save passes the name on and closes the sheet.
 */
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { SubMenu } from '#/foundations/screenEnums'
import { EMAIL_FIELD } from '#/settings/account/emailField'
import {
  judgeName,
  type NameCheck,
  reduceToName,
  SHORTEST_NAME,
  splitAddress,
  updateImportEmailAddresses,
  useEditedName,
} from '#/settings/connections/importAddresses'
import { setMobileSubmenuOpen, useMobileSubmenuOpen } from '#/store/sheets'
import { globalState } from '#/store/state/globalState'
import { background } from '#/syncing/gates/background'
import { InfoIcon } from '#/ui/icons/icons'
import { SvgIcon } from '#/ui/SvgIcon'
import { TitledSheet } from '#/ui/sheet/TitledSheet'
import { SheetThemedText } from '#/ui/text/ThemedText'
import { SheetThemedTextInput } from '#/ui/text/ThemedTextInput'
import { useIsComposing } from '#/ui/text/useIsComposing'
import { useTheme } from '#/ui/theming'

/**
 * The wait between a failed check and the next. Attempts have no limit while the sheet stays open
 * and the name unchanged.
 */
const RETRY_MS = 3000

const SHEET = SubMenu.ChangeImportEmailAddress

const close = () => void setMobileSubmenuOpen(SHEET, false)

function useNameCheck(name: string): NameCheck | undefined {
  // One of the effect's dependencies, so closing the sheet ends a pending retry and opening it
  // asks afresh.
  const isOpen = useMobileSubmenuOpen(SHEET)
  // The last answer stays here while a new name is being checked, so it carries the name it was
  // given for.
  const [check, setCheck] = useState<NameCheck>()
  useEffect(() => {
    if (!isOpen) {
      return
    }
    let timer: ReturnType<typeof setTimeout> | undefined
    // A request under way can't be called back, so this flag disarms it: once 'ab' has become
    // 'abc', the answer for 'ab' is dropped, and a late failure starts no timer that the
    // clearTimeout below has already missed.
    let isWanted = true
    const ask = () =>
      background.checkIfNonceExists(name).then(
        (exists) => isWanted && setCheck({ name, exists: Boolean(exists) }),
        // Until there is an answer the name can't be saved.
        () => {
          timer = isWanted ? setTimeout(ask, RETRY_MS) : undefined
        },
      )
    void ask()
    return () => {
      isWanted = false
      clearTimeout(timer)
    }
  }, [name, isOpen])
  return check
}

export function ChangeImportEmailAddressSheet() {
  const theme = useTheme()
  const profile = globalState(({ client }) => client.profile)
  const { name: currentName, domain } = splitAddress(profile?.custom_library_email)
  // Only null or undefined falls back to the current name. An empty string is kept, where || would
  // put the old name back into a field that was just cleared.
  const name = useEditedName() ?? currentName
  const { isTaken, canSave } = judgeName(name, currentName, useNameCheck(name))
  // The sheet closes at once, without waiting for the update.
  const save = () => {
    void updateImportEmailAddresses(name, { userInteraction: 'click' })
    close()
  }
  const mistake = (text: string) => (
    <SheetThemedText error role="alert" size={12}>
      {text}
    </SheetThemedText>
  )
  return (
    <TitledSheet
      sheet={SHEET}
      title="Personalize emails"
      openHeight={250}
      leftButtonText="Cancel"
      onLeftButtonPress={close}
      rightButtonText="Save"
      rightButtonDisabled={!canSave}
      onRightButtonPress={save}
    >
      <View style={[styles.address, { backgroundColor: theme.uAlpha200 }]}>
        <NameField name={name} />
        <SheetThemedText size={17} style={{ color: theme.textPlaceholder }}>
          {domain}
        </SheetThemedText>
      </View>
      <View style={styles.mistakes}>
        {isTaken ? mistake('Email address already in use') : null}
        {name.length < SHORTEST_NAME ? mistake("Email can't be less than 2 characters") : null}
      </View>
      <View style={styles.information}>
        <SvgIcon svg={InfoIcon} width={20} height={20} color={theme.iconSecondary} />
        <SheetThemedText secondary size={13} style={styles.informationText}>
          {`Library and Feed email addresses will be modified.\nYour original alias (${profile?.original_library_email ?? ''}) will remain active.`}
        </SheetThemedText>
      </View>
    </TitledSheet>
  )
}

/** A word that the keyboard is still putting together stands as it is typed: changed, it would come twice. */
function NameField({ name }: { name: string }) {
  const [unfinished, setUnfinished] = useState<string>()
  // When composing ends, the raw text is dropped and the field shows the reduced name again.
  const isComposing = useIsComposing(() => setUnfinished(undefined))
  return (
    <SheetThemedTextInput
      {...EMAIL_FIELD}
      autoFocus
      placeholder="Enter email"
      value={unfinished ?? name}
      onChangeText={(text) => {
        // Only the field shows the raw text. The reduced name goes to useEditedName even while
        // composing, so the check and the mistakes follow that one.
        setUnfinished(isComposing() ? text : undefined)
        useEditedName.setState(reduceToName(text), true)
      }}
      style={styles.name}
    />
  )
}

/**
 * The minimum height of mistakes holds room for a message before there is one, and the
 * right-aligned name sits against the domain.
 */
const styles = StyleSheet.create({
  address: {
    flexDirection: 'row',
    alignItems: 'center',
    marginTop: 16,
    paddingRight: 12,
    borderRadius: 9,
  },
  name: {
    flex: 1,
    minWidth: 0,
    paddingRight: 0,
    fontSize: 17,
    textAlign: 'right',
    backgroundColor: 'transparent',
  },
  mistakes: { minHeight: 28, paddingVertical: 6 },
  information: { flexDirection: 'row', gap: 8 },
  informationText: { flex: 1, lineHeight: 18 },
})
