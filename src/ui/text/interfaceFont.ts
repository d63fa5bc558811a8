import type { TextStyle } from 'react-native'

/** The phone's own font: people have chosen it, and it costs no start-up time. */
export const interfaceFont: TextStyle = {}
