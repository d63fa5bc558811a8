/*
 * Passes the wanted button colour on to Expo's navigation bar as its style.
 */
import { NavigationBar as SystemNavigationBar } from 'expo-navigation-bar'
import type { NavigationBar } from './types'

export const setNavigationBarButtons: NavigationBar['setNavigationBarButtons'] = (color) =>
  SystemNavigationBar.setStyle(color)
