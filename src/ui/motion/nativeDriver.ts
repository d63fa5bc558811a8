/** For `Animated`: animations of transforms and opacities run beside the app's own thread. */
export const useNativeDriver = true
