/** Browsers have no native driver; asking for it all the same fills the console with warnings. */
export const useNativeDriver = false
