import { CallError } from '@/api/failure'
import { strategyApi } from '@/api/strategy'
import { $tr } from '@/locale'
import { toast } from '@/platform/dialogs'
import { sendOnce } from '@/session/sendOnce'
import { useRevocation } from '@/strategy/access/useRevocation'
import { useLoaded } from '@/ui/useLoaded'
import {
  createAccessCode,
  fetchAccessCodes,
  findCreated,
  renewAccessCode,
  type AccessCode,
  type CodeTerms,
} from './accessCodes'

/** A code as the answer to its creation had it, and the keys of those that there were before. */
interface MadeCode {
  key: string
  code: string
  before: readonly string[]
}

/** The service may list only how a code begins, and give its id only there. */
function withWhole(codes: AccessCode[], made: readonly MadeCode[]): AccessCode[] {
  const findMade = (key: string) => made.find((one) => one.key === key)
  for (const one of made.filter(({ key, code }) => key === code && !codes.some((row) => row.key === key))) {
    const isNew = ({ key }: AccessCode) => !one.before.includes(key) && !findMade(key)
    one.key = codes.find((row) => isNew(row) && one.code.startsWith(row.code))?.key ?? one.key
  }
  return codes.map((row) => {
    const code = findMade(row.key)?.code ?? row.code
    return code === row.code ? row : { ...row, code, known: 'here' }
  })
}

/** A strategy's codes, and what their author does with them. Nothing is created, renewed or revoked twice. */
export function useAccessCodes(strategyId: string) {
  /** The service may still list them. */
  const revoked = new Set<string>()
  const made: MadeCode[] = []
  const fetchCodes = async () =>
    withWhole(await fetchAccessCodes(strategyId), made).filter(({ key }) => !revoked.has(key))
  const codes = useLoaded(fetchCodes)

  /**
   * Changes the codes at the service, and then here. Whatever the result, the service is asked for their current
   * state.
   */
  async function change<Result>(
    work: () => Promise<Result>,
    show: (codes: AccessCode[], result: Result) => AccessCode[],
  ) {
    try {
      const result = await work()
      if (codes.data) codes.data = show(codes.data, result)
    } finally {
      void codes.reload()
    }
  }

  /** `before` holds the keys of the codes that the author could see before this. */
  const create = (terms: CodeTerms, before: readonly string[]) =>
    change(
      () =>
        sendOnce<AccessCode | undefined>({
          what: ['access-code', strategyId, terms, before],
          async send() {
            const code = await createAccessCode(strategyId, terms)
            if (code?.code) made.push({ key: code.key, code: code.code, before })
            return code
          },
          find: async () => findCreated(await fetchCodes(), before, terms),
        }),
      (all, created) => (created ? [created, ...all.filter(({ key }) => key !== created.key)] : all),
    )

  async function renew(code: AccessCode, days: number) {
    const findRenewed = async () => {
      const now = (await fetchCodes()).find(({ key }) => key === code.key)
      return now && code.expiresAt !== null && now.expiresAt !== code.expiresAt ? now : null
    }
    await change(
      async () => {
        const renewed = await sendOnce({
          what: ['renewal', code.key, code.expiresAt],
          send: () => renewAccessCode(strategyId, code, days),
          find: findRenewed,
        })
        // Nobody can use it, however long it lasts.
        if (renewed.isRevoked) throw new CallError($tr('share_strategy_renew_revoked'))
        return renewed
      },
      (all, renewed) => all.map((other) => (other.key === code.key ? renewed : other)),
    )
    toast('share_strategy_renew_success', { icon: 'success' })
  }

  const { revoking, revoke: takeBack } = useRevocation('share_strategy_revoke')
  async function revoke({ id, key }: AccessCode) {
    const isRevoked = await takeBack({
      key,
      content: 'share_strategy_revoke_confirm',
      send: () => strategyApi.revokeAccessCode(id, strategyId),
      isDone: async () => !(await fetchCodes()).some((code) => code.key === key && !code.isRevoked),
    })
    if (isRevoked) {
      revoked.add(key)
      if (codes.data) codes.data = codes.data.filter((code) => code.key !== key)
    }
    void codes.reload()
  }

  return { codes, revoking, create, renew, revoke }
}
