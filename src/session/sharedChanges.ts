import { onScopeDispose } from 'vue'

/** The status of a record that is gone. */
export const DELETED = 'deleted'

interface Change {
  /** Null if it concerns all of them. */
  id: string | null
  status?: string
}

/**
 * For records that change on one screen and show on others. Call this once, in the module that reports such changes.
 */
export function sharedChanges<RecordChange extends Change>() {
  const followers = new Set<(change: RecordChange) => void>()

  function follow(hear: (change: RecordChange) => void): void {
    followers.add(hear)
    onScopeDispose(() => followers.delete(hear))
  }

  function tell(change: RecordChange): void {
    for (const hear of followers) hear(change)
  }

  /** Reloads what the change of one record makes old, such as its log. */
  function reload(id: () => string, ...loaded: { reload(): unknown }[]): void {
    follow((change) => {
      if (change.id === id() && change.status !== DELETED) for (const part of loaded) void part.reload()
    })
  }

  return { follow, tell, reload }
}
