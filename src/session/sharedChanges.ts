import { onScopeDispose } from 'vue'

/** The status of a record that is gone. */
export const DELETED = 'deleted'

interface Change {
  /** Null where it concerns all of them. */
  id: string | null
  status?: string
}

/**
 * For records that change on one screen and show on others. To be called once, by the module that such a change goes
 * through.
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

  /** For what a change of one record makes old, such as its log. */
  function reload(id: () => string, ...loaded: { reload(): unknown }[]): void {
    follow((change) => {
      if (change.id === id() && change.status !== DELETED) for (const part of loaded) void part.reload()
    })
  }

  return { follow, tell, reload }
}
