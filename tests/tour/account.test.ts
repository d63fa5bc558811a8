/*
 * Tours Account screen and every place whose trail passes through it.
 */
import { takeTour } from './takeTour'

takeTour('Account screen')
