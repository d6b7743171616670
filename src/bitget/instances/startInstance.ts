import { UnansweredError } from '@/api/sendForSure'
import { toast } from '@/platform/dialogs'
import { steadyNow } from '@/platform/steadyClock'
import { beginAttempt, type Attempt } from '@/session/attempt'
import { wasClosedSince, whileInstanceBusy } from './busyInstances'
import { differingLabels } from './differingLabels'
import { readAgain, type BitgetInstance } from './instance'
import { instanceCall, type InstanceCall, type InstanceRequest } from './instanceCall'
import { tellNewStatus } from './instanceChanges'
import { asKnown, isOwnMove, noteAgreed, noteMove } from './knownInstance'
import { chooseStartAccount, settleRefusedAccount, type StartAccountChoice } from './startAccount'
import { openStartQuestion } from './startQuestions'

/** What has come of a step. */
type Outcome =
  | { type: 'running' }
  /** The user knows why, or has cancelled. The next tap can try again. */
  | { type: 'not started' }
  /** Nobody knows whether it runs. The user has been told where to look, and hears more once anybody knows. */
  | { type: 'unanswered' }
  /** The user has to see these settings first. Nothing was sent. */
  | { type: 'unseen'; now: BitgetInstance }
  /** Another phone has started, paused, stopped or deleted it. Nothing was sent. */
  | { type: 'changed status'; now: BitgetInstance }

const NOT_STARTED: Outcome = { type: 'not started' }

export const resumeInstance = (card: BitgetInstance, request: InstanceRequest) =>
  startInstance(card, request, asKnown(card))

/**
 * All steps of every start and resume, in order, from the tap to the success. It returns false if nothing runs: then a
 * message has said why, or the user has cancelled. `known`: as the user knows the instance. Before its first start, he
 * has only seen its card, which doesn't show every setting.
 */
export async function startInstance(
  card: BitgetInstance,
  request: InstanceRequest,
  known?: BitgetInstance,
): Promise<boolean> {
  // A card renews itself, so it may show something that the user hasn't noticed.
  const isKnown = known && differingLabels(known, card).length === 0
  let outcome = isKnown ? await startAsSeen(known, request) : await readSettings(card, request)
  // Or it is from before his last yes.
  if (!isKnown && known && outcome.type === 'unseen' && differingLabels(outcome.now, known).length === 0)
    outcome = await startAsSeen(known, request)
  if (outcome.type === 'unseen') outcome = await askUser(outcome.now, request, known)
  return outcome.type === 'changed status' ? tellNewStatus(outcome.now) : outcome.type === 'running'
}

const readSettings = (card: BitgetInstance, request: InstanceRequest) =>
  whileStarting(card, request, (call) => read(card, call))

/**
 * Users confirm any settings that they don't know. The question stays open until the instance runs, so that they can try
 * again after a refusal, and see first what has changed since. If it may be running, the question would say that it isn't.
 * After some seconds he can close it, which calls off what hasn't been sent.
 */
async function askUser(
  now: BitgetInstance,
  request: InstanceRequest,
  known?: BitgetInstance,
): Promise<Outcome> {
  const question = openStartQuestion(now, known)
  for (let attempt = await question.agrees(); attempt; attempt = await question.agrees()) {
    noteAgreed(question.instance)
    const outcome = await startAsSeen(question.instance, request, attempt)
    if (outcome.type === 'unseen') question.showChanged(outcome.now)
    else if (outcome.type !== 'not started') {
      question.close()
      return outcome
    }
  }
  return NOT_STARTED
}

/** The settings are final. What is left: its account, a last look, and starting. */
const startAsSeen = (seen: BitgetInstance, request: InstanceRequest, attempt?: Attempt) =>
  whileStarting(
    seen,
    request,
    async (call) => {
      const choice = await chooseStartAccount(seen, call)
      return choice ? startOn(choice, seen, call, settleRefusedAccount) : NOT_STARTED
    },
    attempt,
  )

/** If the service refuses the account, `settle` may find another choice, which is tried once. */
async function startOn(
  choice: StartAccountChoice,
  seen: BitgetInstance,
  call: InstanceCall,
  settle?: typeof settleRefusedAccount,
): Promise<Outcome> {
  const news = await lookAgain(choice, seen, call)
  if (news) return news
  if (choice.isChosen) noteMove(seen.id, choice.body.credential_id)
  const answer = await call.send(choice.body)
  const settled = answer instanceof Error && (await settle?.(answer, choice, seen, call))
  if (settled) return startOn(settled, seen, call)
  if (await call.tell(answer)) return { type: 'running' }
  // After a login that has run out, the question waits for its user.
  return answer instanceof UnansweredError && !answer.isTold ? { type: 'unanswered' } : NOT_STARTED
}

/** Another phone may have changed what the user has seen. Undefined if all is the same. */
async function lookAgain(
  { isChosen }: StartAccountChoice,
  seen: BitgetInstance,
  call: InstanceCall,
): Promise<Outcome | undefined> {
  const outcome = await read(seen, call)
  if (outcome.type !== 'unseen') return outcome
  const { now } = outcome
  const known = isChosen || isOwnMove(now) ? { ...seen, credentialId: now.credentialId } : seen
  return differingLabels(now, known).length ? outcome : undefined
}

async function read(before: BitgetInstance, call: InstanceCall): Promise<Outcome> {
  const now = await readAgain(before)
  if (now instanceof Error) await call.tell(now)
  if (now instanceof Error || call.isLeft()) return NOT_STARTED
  return { type: now.status === before.status ? 'unseen' : 'changed status', now }
}

/** Marks the instance while the app is working on it, not while a question is open. A second tap does nothing. */
async function whileStarting(
  instance: BitgetInstance,
  request: InstanceRequest,
  work: (call: InstanceCall) => Promise<Outcome>,
  asked?: Attempt,
): Promise<Outcome> {
  const attempt = asked ?? beginAttempt()
  const call = instanceCall(request, instance, attempt, Boolean(asked))
  const giveWay = () => attempt.callOff() && toast('bg_start_called_off')
  const { id } = instance
  const since = steadyNow()
  const tellIfClosed = (runs?: boolean) =>
    runs && wasClosedSince(id, since) && request.tellAfterClosing?.(instance)
  const outcome = await whileInstanceBusy(id, request.deed, () => attempt.run(work(call)), { giveWay })
  tellIfClosed(outcome?.type === 'running')
  // What it holds can be closed all the time.
  if (outcome?.type === 'unanswered')
    void whileInstanceBusy(id, request.deed, call.follow, { since: 0 }).then(tellIfClosed)
  return outcome ?? NOT_STARTED
}
