/*
 * Keeps social data in a store of its own, apart from `globalState`, which starts out empty and is
 * changed through `updateHarrowinState`.
 */
import type { Draft } from 'immer'
import { produce } from 'immer'
import { makeStore } from '#/store/state/makeStore'

interface HarrowinState {
  notifications: unknown[]
  notificationsNextPageUrl: string | null
  feedResults: Record<string, unknown>
  feedPageCursor: string | null
  weeklyStats: unknown[]
  leaderboardResults: unknown[]
  globalLeaderboardResults: unknown[]
  currentHarrowinProfile: Record<string, unknown> | null
  selectedComment: Record<string, unknown> | null
  users: Record<string, unknown>
  usernameToIdMap: Record<string, string>
}

/** Social data of the sibling product. */
export const harrowinState = makeStore<HarrowinState>({
  notifications: [],
  notificationsNextPageUrl: null,
  feedResults: {},
  feedPageCursor: null,
  weeklyStats: [],
  leaderboardResults: [],
  globalLeaderboardResults: [],
  currentHarrowinProfile: null,
  selectedComment: null,
  users: {},
  usernameToIdMap: {},
})

/**
 * The recipe mutates an immer draft, and parts it leaves alone keep their identity. `void` drops
 * what the recipe returns, because immer would take a returned value for the new state.
 */
export function updateHarrowinState(recipe: (state: Draft<HarrowinState>) => void): void {
  harrowinState.setState(
    produce(harrowinState.getState(), (draft) => void recipe(draft)),
    true,
  )
}
