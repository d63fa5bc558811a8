/*
 * Lets expo-crypto hash the text; hexadecimal is its default encoding.
 */
import { CryptoDigestAlgorithm, digestStringAsync } from 'expo-crypto'
import type { Sha256 } from './types'

export const sha256: Sha256 = (text) => digestStringAsync(CryptoDigestAlgorithm.SHA256, text)
