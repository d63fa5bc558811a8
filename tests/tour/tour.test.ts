/*
 * Tours the places whose trail passes through none of the PARTS.
 */
import { takeTour } from './takeTour'

takeTour()
