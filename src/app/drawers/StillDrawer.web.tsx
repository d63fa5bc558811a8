import type { DrawerNavigationOptions } from '@react-navigation/drawer'
import type { ReactNode } from 'react'

export const STILL_DRAWER_OPTIONS: DrawerNavigationOptions = {}

/** In a browser the drawer slides by a transition, and those are off already. */
export const StillDrawer = ({ children }: { width: number; children: ReactNode }) => children
