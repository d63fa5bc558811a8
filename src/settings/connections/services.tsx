/*
 * Holds what the connection screens share: the logos of the services, the check whether a source
 * is connected, and the way to disconnect it. Connection records live in the persistent state,
 * keyed by source. Disconnecting asks the server first, then deletes the record, and the
 * components that use the hook follow from there.
 */
import { StyleSheet, View } from 'react-native'
import { DisplayTheme } from '#/foundations/screenEnums'
import { isAccepted } from '#/settings/requestServer'
import type { IntegrationSource } from '#/sign-in/connectIntegration'
import { Logo } from '#/sign-in/drawings'
import { globalState } from '#/store/state/globalState'
import { updateState } from '#/store/state/updateState'
import { createToast } from '#/store/toasts'
import { drawing } from '#/ui/icons/drawing'
import { useTheme } from '#/ui/theming'

const InstapaperLogo = drawing([], ['M7.5 4.5h9v2h-3.1v11h3.1v2h-9v-2h3.1v-11H7.5z'])
const PocketLogo = drawing(
  [],
  [
    'M6 5.5h12A1.5 1.5 0 0 1 19.5 7v5a7.5 7.5 0 0 1-15 0V7A1.5 1.5 0 0 1 6 5.5z',
    'M9 9.6 7.6 11l4.4 4.3 4.4-4.3L15 9.6l-3 2.9z',
  ],
)

interface ServiceLogoProps {
  service: IntegrationSource | 'corvalen'
  size: number
  boxSize: number
}

export function ServiceLogo({ service, size, boxSize }: ServiceLogoProps) {
  const theme = useTheme()
  // Applies to the two single-colour logos; the Pocket one keeps its own colour in both themes.
  const color = theme.type === DisplayTheme.Dark ? 'white' : 'black'
  const logos = {
    corvalen: <Logo height={size} color={color} />,
    instapaper: <InstapaperLogo width={size} height={size} color={color} />,
    pocket: <PocketLogo width={size} height={size} color="#EF4056" />,
  }
  return (
    <View
      style={[
        styles.box,
        {
          width: boxSize,
          height: boxSize,
          borderRadius: boxSize / 4,
          borderColor: theme.borderPrimary,
        },
      ]}
    >
      {logos[service]}
    </View>
  )
}

/**
 * A missing integrations object, a missing record and an unset flag all count as not connected.
 */
export const useIsConnected = (source: IntegrationSource): boolean =>
  globalState(({ persistent }) => Boolean(persistent.integrations?.[source]?.connected))

/**
 * Changes the local record alone and sends no request of its own to the server;
 * disconnectIntegration calls it after the server has agreed. The update is marked as not
 * undoable, since an undo would bring back a record whose right to import is gone.
 */
export async function removeIntegration(source: IntegrationSource): Promise<void> {
  await updateState(
    ({ persistent }) => {
      // Deleting from undefined would throw, so the object is made first. Deleting a source that
      // has no record changes nothing.
      persistent.integrations ??= {}
      delete persistent.integrations[source]
    },
    { eventName: 'integration-disconnected', userInteraction: null, isUndoable: false },
  )
}

/** The record goes only when the server has forgotten its right to import. */
export async function disconnectIntegration(source: IntegrationSource): Promise<void> {
  const body = new FormData()
  body.append('source', source)
  // If the request is not accepted, the record stays, the screen keeps offering the removal, and
  // no toast is created here.
  if (await isAccepted('/api/clear_import_auth/', { method: 'POST', body })) {
    await removeIntegration(source)
    createToast({ category: 'info', content: 'Removed connection' })
  }
}

const styles = StyleSheet.create({
  box: { alignItems: 'center', justifyContent: 'center', borderWidth: StyleSheet.hairlineWidth },
})
