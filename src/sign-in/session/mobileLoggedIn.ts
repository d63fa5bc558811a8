import { updateState } from '#/store/state/updateState'

/** Whether somebody is signed in; the app's root follows it. */
export async function setMobileLoggedIn(mobileLoggedIn: boolean): Promise<void> {
  await updateState(
    (state) => {
      state.mobileLoggedIn = mobileLoggedIn
    },
    {
      eventName: 'mobile-logged-in-updated',
      shouldCreateUserEvent: false,
      userInteraction: 'unknown',
      isUndoable: false,
    },
  )
}
