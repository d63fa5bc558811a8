import { I18nManager } from 'react-native'

/** Whether the device lays out from right to left. Fixed when the app starts. */
export const isRTL: boolean = I18nManager.isRTL
