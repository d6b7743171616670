import type { CarrierReply } from '@/platform/carrierAuth'
import { getShell } from '@/platform/shell'
import { getPlatformName } from '@/platform/system'

const PREFETCH_PATIENCE = 5000

export const getOneClickSdkKey = () =>
  (getPlatformName() === 'ios'
    ? import.meta.env.TORVANE_CARRIER_SECRET_IOS
    : import.meta.env.TORVANE_CARRIER_SECRET) ?? ''

/** One-tap sign-in needs the phone's own service, and a secret for it from the build. */
export const getCarrierAuth = () => (getOneClickSdkKey() && getShell()?.carrierAuth) || null

/** Loads the carrier's page ahead of time, so that it shows right after the tap. */
export async function prewarmOneClickLogin(): Promise<void> {
  const carrier = getCarrierAuth()
  if (!carrier) return
  await quietly('secret', carrier.setSecret(getOneClickSdkKey()))
  void quietly('environment', carrier.checkEnv())
  await quietly('prefetch', carrier.prefetch(PREFETCH_PATIENCE))
}

/**
 * For steps that only prepare or tidy up. Logs nothing but the result's code, because the rest may contain a token.
 */
export async function quietly(step: string, call: Promise<CarrierReply | void>): Promise<void> {
  try {
    const reply = await call
    if (reply) console.info(`[carrier] ${step}: ${String(reply.resultCode)}`)
  } catch {
    console.warn(`[carrier] ${step} failed`)
  }
}
