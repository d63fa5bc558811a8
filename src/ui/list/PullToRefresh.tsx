import { RefreshControl } from 'react-native'

/** The `refreshControl` of a list or a scroll view. */
export const PullToRefresh = RefreshControl
