import type { Route } from '../router.ts'
import { authCalls } from './auth.ts'
import { marketCalls } from './market.ts'
import { pictureCalls } from './pictures.ts'

/** Every call that the sandbox answers. */
export const families: Route[] = [...authCalls, ...marketCalls, ...pictureCalls]
