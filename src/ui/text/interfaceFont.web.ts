import type { TextStyle } from 'react-native'
import './browserStyles.web'

/** Browsers differ in their system fonts, so the app brings one. */
export const interfaceFont: TextStyle = { fontFamily: 'Inter, system-ui, sans-serif' }
