import type { TextStyle } from 'react-native'

/** Browsers differ in their system fonts, so the app brings one; `fontFaces` declares it. */
export const interfaceFont: TextStyle = { fontFamily: 'Inter, system-ui, sans-serif' }
