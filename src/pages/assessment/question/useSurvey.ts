/*
 * Leads a user through the survey: it loads the questions of a stage, collects the answers,
 * submits them and decides what comes next. A single choice sets a timer that calls
 * goNextQuestion, which complains, moves the index or, on the last question, submits. A successful
 * submit goes to finishStage, which redirects, pauses or moves to the next stage. Stage, index and
 * answers are shared by all of these steps and copied into a draft, so that the survey can resume.
 */
import { computed, onScopeDispose, reactive, ref, watch, watchEffect } from 'vue'
import { SURVEY_STAGES, type SurveyOrigin, type SurveyStage } from '@/account/survey'
import { forgetSurveyDraft, keepSurveyDraft, readSurveyDraft } from '@/account/surveyDraft'
import { keepSurveyResult } from '@/account/surveyResult'
import { CallError, showFailure } from '@/api/failure'
import { isPlainObject, unwrapData } from '@/api/reply'
import { getToken } from '@/api/session'
import { surveyApi } from '@/api/survey'
import { toast, withLoading } from '@/platform/dialogs'
import { redirect } from '@/platform/pages'
import { useLatest } from '@/ui/useLatest'
import { useLoaded } from '@/ui/useLoaded'
import { isAnswered, readSurveyQuestions, toWireAnswers, type Answer, type SurveyQuestion } from './question'

/** In ms. A chosen answer shows briefly before the next question comes. */
const ADVANCE_MS = 300

/** After these stages, users may go on to what they came for. */
const PAUSES: Record<SurveyOrigin, readonly SurveyStage[]> = {
  login: ['basic', 'experience_strategy'],
  start_strategy: ['experience_strategy'],
  ask_ai: [],
  bind_weex: [],
  retest: [],
}

/** The assessment, one stage after the other. Users who take it again get all questions in one go. */
export function useSurvey(origin: SurveyOrigin, firstStage: SurveyStage) {
  const isRetake = origin === 'retest'
  // A draft is only taken up by the same origin and first stage that it was begun with; one from
  // another way in is ignored.
  const opened = `${origin} ${firstStage}` as const
  // Has to be read before the effect below runs for the first time, as that writes a draft of its
  // own.
  const kept = readSurveyDraft()
  const draft = kept?.opened === opened ? kept : null

  const stage = ref(draft?.stage ?? firstStage)
  const index = ref(draft?.index ?? 0)
  /** The answers from all stages, by the question's id. */
  const answers = reactive<Record<string, Answer>>({ ...draft?.answers })
  const stageComplete = ref(draft?.stageComplete ?? false)
  const submitting = ref(false)
  const submitFailed = ref(false)
  const latestSubmit = useLatest()

  // Runs at once and again after changes. Spreading the answers makes the effect depend on each
  // key, also on those added later.
  watchEffect(() =>
    keepSurveyDraft({
      opened,
      stage: stage.value,
      index: index.value,
      answers: { ...answers },
      stageComplete: stageComplete.value,
    }),
  )
  // Users who leave start over next time, unless they left because their login had run out.
  onScopeDispose(() => {
    if (getToken()) forgetSurveyDraft()
  })

  const loaded = useLoaded(
    async () => {
      const rows = readSurveyQuestions(await surveyApi.getQuestions(isRetake ? undefined : stage.value))
      // A kept index may lie beyond the questions that come now: 7 with five rows becomes 4. With
      // no rows the upper limit is -1, and the outer max brings it back to 0.
      index.value = Math.max(0, Math.min(index.value, rows.length - 1))
      return rows.length > 0 ? rows : null
    },
    { whenShown: 'missing', about: () => stage.value },
  )
  const questions = computed<readonly SurveyQuestion[]>(() => loaded.data ?? [])
  const question = computed(() => questions.value[index.value])
  // Stays false without questions, since the index is 0 and the length less one is -1.
  const isLast = computed(() => index.value === questions.value.length - 1)

  let timer: ReturnType<typeof setTimeout> | undefined
  const stay = () => clearTimeout(timer)
  // An answer leads on only from its own question.
  watch(question, stay, { flush: 'sync' })
  onScopeDispose(stay)

  function choose(value: string): void {
    if (!question.value) return
    const { id, questionType } = question.value
    if (questionType === 'single') {
      answers[id] = value
      // Choosing again starts the wait anew. Otherwise the earlier timer would still fire and cut
      // short the time for the new choice.
      stay()
      timer = setTimeout(goNextQuestion, ADVANCE_MS)
    } else {
      // Makes a list of whatever is there: nothing becomes [], a single text a list of one.
      // Choosing "1" when ["1", "4"] is chosen then leaves ["4"].
      const chosen = [answers[id] ?? []].flat()
      answers[id] = chosen.includes(value) ? chosen.filter((other) => other !== value) : [...chosen, value]
    }
  }

  // Called by the timer and by users of this composable. The timer is cleared first, so that going
  // on by hand isn't followed by a second step.
  function goNextQuestion(): void {
    stay()
    if (!question.value) return
    const { id, questionType } = question.value
    if (!isAnswered(question.value, answers[id]))
      toast(`assessment_question_pages_text${questionType === 'number' ? 19 : 16}`)
    else if (isLast.value) void submitSurveyAnswers()
    else index.value++
  }

  async function submitSurveyAnswers(): Promise<void> {
    // A second call during a submit is dropped, so the same stage isn't sent twice at once.
    if (submitting.value) return
    const wanted = latestSubmit()
    submitting.value = true
    submitFailed.value = false
    try {
      // The answers of all stages are held together, but only those to the questions now loaded
      // are sent.
      const body = { answers: toWireAnswers(questions.value, answers) }
      const reply = await withLoading('', () =>
        surveyApi.submit(isRetake ? body : { stage: stage.value, ...body }),
      )
      const result = unwrapData(reply)
      // Awaited inside the try, so a failure while finishing is shown like a failed submit, and
      // submitting stays true until the redirect settles.
      if (wanted()) await finishStage(isPlainObject(result) ? result : {})
    } catch (error) {
      // Users who have to sign in come back to it, and then nothing has failed.
      submitFailed.value = !(error instanceof CallError && error.leadsToLogin)
      showFailure(error, 'assessment_question_pages_text17')
    } finally {
      submitting.value = false
    }
  }

  async function finishStage(result: Record<string, unknown>): Promise<void> {
    if (isRetake || stage.value === SURVEY_STAGES.at(-1)) {
      keepSurveyResult(result)
      forgetSurveyDraft()
      await redirect('/pages/assessment/loading')
    } else if (PAUSES[origin].includes(stage.value)) {
      // The stage stays as it is until advanceSurveyStage is called from outside.
      stageComplete.value = true
    } else {
      advanceSurveyStage()
    }
  }

  // Also ends a pause. After the last stage there is no next one, and only the pause is cleared.
  // The index goes back to 0 because it counts within a stage.
  function advanceSurveyStage(): void {
    const next = SURVEY_STAGES[SURVEY_STAGES.indexOf(stage.value) + 1]
    stageComplete.value = false
    if (!next) return
    stage.value = next
    index.value = 0
  }

  return {
    stage,
    loaded,
    questions,
    question,
    index,
    isLast,
    answers,
    stageComplete,
    submitting,
    submitFailed,
    choose,
    stay,
    goNextQuestion,
    advanceSurveyStage,
  }
}
