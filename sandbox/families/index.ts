import type { Route } from '../router.ts'
import { authRoutes } from './auth.ts'

/** Every call that the sandbox answers. */
export const families: Route[] = [...authRoutes]
