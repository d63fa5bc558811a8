/*
 * Recognises e-ink screens by brand and hardware name and chooses display settings for them once.
 * The hook waits for the loaded client state and the device check, then writes defaults through
 * the setters of the reading settings. Those writes make the choice count as decided, which keeps
 * the effect from running them again.
 */
import { useEffect, useState } from 'react'
import { device } from '#/platform/device'
import {
  setPaginationAnimationsDisabled,
  toggleHighContrast,
  toggleMobileAreAnimationsDisabled,
  toggleMobileIsEinkModeEnabled,
  toggleMobileShouldUseVolumeButtonsToAdvancePage,
} from '#/store/settings/readingSettings'
import { globalState } from '#/store/state/globalState'

/** A fast screen of electronic paper, which needs less restraint than others. */
export function getIsDaylightDevice(deviceName: string | null): boolean {
  return deviceName === 'jagar'
}

export async function getIsEInkDevice({
  brand,
  hardwareName,
}: Pick<typeof device, 'brand' | 'hardwareName'> = device): Promise<boolean> {
  // The comparison is exact, capitals included.
  return hardwareName === 'BOOX' || getIsDaylightDevice(hardwareName) || brand === 'Onyx'
}

/**
 * False until the check has resolved, so the first render takes every device for an ordinary one.
 */
export function useIsEInkDevice(): boolean {
  const [isEInkDevice, setIsEInkDevice] = useState(false)
  useEffect(() => {
    void getIsEInkDevice().then(setIsEInkDevice)
  }, [])
  return isEInkDevice
}

/** Mounted once, behind the sign-in: chooses for the person until they chose themselves. */
export function useSetEinkDefaultSettingsIfNeeded(): void {
  // Before loading is done a null may only mean that the stored choice has not arrived.
  const isClientStateLoaded = globalState(({ clientStateLoaded }) => clientStateLoaded)
  const isDecided = globalState(
    // A fast screen gets high contrast in place of e-ink mode.
    ({ client }) => (client.mobileIsEinkModeEnabled ?? client.isHighContrastMode) !== null,
  )
  const isEInkDevice = useIsEInkDevice()
  useEffect(() => {
    // A false counts as decided too, so switching the mode off is respected at later starts.
    if (isClientStateLoaded && isEInkDevice && !isDecided) {
      void setEinkDefaultSettings(device.hardwareName)
    }
  }, [isClientStateLoaded, isEInkDevice, isDecided])
}

/**
 * Writes either e-ink mode alone or, for the fast screen, four single switches; there e-ink mode
 * stays null and high contrast marks the choice as made.
 */
export async function setEinkDefaultSettings(deviceName: string | null): Promise<void> {
  if (!getIsDaylightDevice(deviceName)) {
    await toggleMobileIsEinkModeEnabled(true)
    return
  }
  await Promise.all([
    toggleMobileAreAnimationsDisabled(false),
    setPaginationAnimationsDisabled(false),
    toggleHighContrast(true),
    toggleMobileShouldUseVolumeButtonsToAdvancePage(true),
  ])
}
