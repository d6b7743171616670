import { shallowRef } from 'vue'
import { ensureSurveyCompleted, requireLogin } from '@/account/gates'
import { aiApi } from '@/api/ai'
import { failureSays, showFailure } from '@/api/failure'
import { fieldsOf } from '@/api/fields'
import { isPlainObject, unwrapData } from '@/api/reply'
import { toast } from '@/platform/dialogs'
import {
  buildAiCacheKey,
  keepAiRecommendations,
  savedStrategyId,
  textHash,
  withAiCacheKeys,
  type AiRecommendedStrategy,
} from '@/strategy/ai/aiCache'
import { normalizeAiDraft } from '@/strategy/ai/aiDraft'
import { noteMade } from '@/strategy/record/madeStrategies'
import { readOwnRunStatus } from '@/strategy/record/runStatus'
import { useIsLeft } from '@/ui/useLatest'
import { saveMessageUiMemory } from './messageMemory'
import type { AssistantMessage } from './messages'
import type { Chat } from './useConversation'

const MOST = 3

/** Strategies from the library, or new ones by the AI. */
export type PickKind = 'recommend' | 'generate'

const WISH = {
  recommend: { system_count: MOST, ai_count: 0 },
  generate: { system_count: 0, ai_count: MOST },
}
const NONE = { recommend: 'index_assistant_pages_text82', generate: 'index_assistant_pages_text86' }
const FAILED = { recommend: 'index_assistant_pages_text85', generate: 'index_assistant_pages_text87' }

/** Loads strategies that fit a conversation, and shows them below the answer that offered them. */
export function useStrategyPicks(chat: Chat) {
  const isLeft = useIsLeft()
  const asking = shallowRef<{ answer: AssistantMessage; kind: PickKind } | null>(null)

  async function askFor(answer: AssistantMessage, kind: PickKind): Promise<void> {
    if (asking.value || !requireLogin()) return
    asking.value = { answer, kind }
    // By the time they arrive, the user may be in another conversation.
    const { id, messages } = chat
    try {
      if (!(await ensureSurveyCompleted())) return
      const reply = await aiApi.chatRecommend({
        conversation_id: id || undefined,
        limit: MOST,
        ...WISH[kind],
      })
      if (isLeft()) return
      const found = mapRecommendedStrategies(fieldsOf(unwrapData(reply)).list('strategies'))
      if (!found.length) return toast(NONE[kind])
      answer.recommendedStrategies = found
      keepAiRecommendations(found)
      noteLibraryPicks(found)
      saveMessageUiMemory(id, chat.id === id ? chat.messages : messages)
    } catch (error) {
      if (isLeft()) return
      if (failureSays(error, /问卷|questionnaire/i)) await ensureSurveyCompleted()
      else showFailure(error, FAILED[kind])
    } finally {
      asking.value = null
    }
  }

  return { asking, askFor }
}

const scoreOf = (strategy: object) => fieldsOf(strategy).number('match_score') ?? 0

/** The best three, without duplicates. */
export function mapRecommendedStrategies(rows: unknown[]): AiRecommendedStrategy[] {
  const found = withAiCacheKeys(rows.filter(isPlainObject).map(withDraftKey))
  return [...new Map(found.map((strategy) => [strategy.aiCacheKey, strategy])).values()]
    .sort((one, other) => scoreOf(other) - scoreOf(one))
    .slice(0, MOST)
}

/**
 * A strategy that the AI has made up is identified by what it would trade, so that it is recognised when offered
 * again.
 */
function withDraftKey(strategy: AiRecommendedStrategy): AiRecommendedStrategy {
  if (savedStrategyId(strategy)) return strategy
  const { description: _about, tags: _tags, filters: _filters, ...draft } = normalizeAiDraft(strategy)
  return { ...strategy, aiCacheKey: `ai-generated:${textHash(JSON.stringify(draft)).toString(36)}` }
}

/** From now on, their cards show how the user runs them. */
function noteLibraryPicks(found: AiRecommendedStrategy[]): void {
  for (const strategy of found) {
    const id = savedStrategyId(strategy)
    if (id) noteMade(buildAiCacheKey(strategy), { id, status: readOwnRunStatus(strategy, '') })
  }
}
