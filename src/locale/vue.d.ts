/*
 * Lets templates call `$tr` with the types declared in `index.ts`.
 */
import type { $tr } from './index'

declare module 'vue' {
  interface ComponentCustomProperties {
    $tr: typeof $tr
  }
}
