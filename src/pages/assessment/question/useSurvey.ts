import { computed, onScopeDispose, reactive, ref, shallowRef, watch } from 'vue'
import { SURVEY_STAGES, type SurveyOrigin, type SurveyStage } from '@/account/survey'
import { keepSurveyResult } from '@/account/surveyResult'
import { showFailure } from '@/api/failure'
import { isPlainObject, unwrapData } from '@/api/reply'
import { surveyApi } from '@/api/survey'
import { localeVersion } from '@/locale'
import { toast, withLoading } from '@/platform/dialogs'
import { open } from '@/platform/pages'
import { useLatest } from '@/ui/useLatest'
import { isAnswered, readSurveyQuestions, toWireAnswers, type Answer, type SurveyQuestion } from './question'

/** So long a chosen answer is seen before the next question comes. */
const ADVANCE = 300

/** After these stages the user may go on to what he came for. */
const PAUSES: Record<SurveyOrigin, readonly SurveyStage[]> = {
  login: ['basic', 'experience_strategy'],
  start_strategy: ['experience_strategy'],
  bind_weex: [],
  retest: [],
}

/** The assessment, one stage after the other; taken again, all its questions in one go. */
export function useSurvey(origin: SurveyOrigin, firstStage: SurveyStage) {
  const isRetake = origin === 'retest'
  const stage = ref(firstStage)
  const questions = shallowRef<SurveyQuestion[]>([])
  const state = ref<'loading' | 'ready' | 'failed'>('loading')
  const index = ref(0)
  const question = computed(() => questions.value[index.value])
  const isLast = computed(() => index.value === questions.value.length - 1)
  /** Of all stages, by the question's id. */
  const answers = reactive<Record<string, Answer>>({})
  const stageComplete = ref(false)
  const submitting = ref(false)
  const submitFailed = ref(false)
  const latest = useLatest()
  const latestSubmit = useLatest()

  async function loadSurveyQuestions(at = 0): Promise<void> {
    const wanted = latest()
    if (at === 0) state.value = 'loading'
    try {
      const reply = await surveyApi.getQuestions(isRetake ? undefined : stage.value)
      if (!wanted()) return
      questions.value = readSurveyQuestions(reply)
      index.value = Math.min(at, Math.max(0, questions.value.length - 1))
      state.value = questions.value.length > 0 ? 'ready' : 'failed'
    } catch {
      if (wanted() && at === 0) state.value = 'failed'
    }
  }
  watch(localeVersion, () => loadSurveyQuestions(index.value))

  let timer: ReturnType<typeof setTimeout> | undefined
  const stay = () => clearTimeout(timer)
  // An answer leads on from its own question only.
  watch(question, stay, { flush: 'sync' })
  onScopeDispose(stay)

  function choose(value: string): void {
    if (!question.value) return
    const { id, questionType } = question.value
    if (questionType === 'single') {
      answers[id] = value
      stay()
      timer = setTimeout(goNextQuestion, ADVANCE)
    } else {
      const chosen = [answers[id] ?? []].flat()
      answers[id] = chosen.includes(value) ? chosen.filter((other) => other !== value) : [...chosen, value]
    }
  }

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
    if (submitting.value) return
    const wanted = latestSubmit()
    submitting.value = true
    submitFailed.value = false
    try {
      const body = { answers: toWireAnswers(questions.value, answers) }
      const reply = await withLoading('', () =>
        surveyApi.submit(isRetake ? body : { stage: stage.value, ...body }),
      )
      const result = unwrapData(reply)
      if (wanted()) await finishStage(isPlainObject(result) ? result : {})
    } catch (error) {
      submitFailed.value = true
      showFailure(error, 'assessment_question_pages_text17')
    } finally {
      submitting.value = false
    }
  }

  async function finishStage(result: Record<string, unknown>): Promise<void> {
    if (isRetake || stage.value === SURVEY_STAGES.at(-1)) {
      keepSurveyResult(result)
      await open('/pages/assessment/loading')
    } else if (PAUSES[origin].includes(stage.value)) {
      stageComplete.value = true
    } else {
      await advanceSurveyStage()
    }
  }

  async function advanceSurveyStage(): Promise<void> {
    const next = SURVEY_STAGES[SURVEY_STAGES.indexOf(stage.value) + 1]
    stageComplete.value = false
    if (!next) return
    stage.value = next
    questions.value = []
    await loadSurveyQuestions()
  }

  void loadSurveyQuestions()

  return {
    stage,
    state,
    questions,
    question,
    index,
    isLast,
    answers,
    stageComplete,
    submitFailed,
    loadSurveyQuestions,
    choose,
    stay,
    goNextQuestion,
    advanceSurveyStage,
  }
}
