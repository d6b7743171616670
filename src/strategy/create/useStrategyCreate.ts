import { ref } from 'vue'
import { requireLogin } from '@/account/gates'
import { trackClick } from '@/api/analytics'

/**
 * For screens where users create a strategy:
 *
 *     const { showCreatePopup, handleCreateStrategy } = useStrategyCreate('mine')
 *
 *     <StrategyCreateSheet v-model:show="showCreatePopup" />
 */
export function useStrategyCreate(category: string) {
  const showCreatePopup = ref(false)

  function handleCreateStrategy(): void {
    trackClick('strategy_create_entry', { category })
    if (requireLogin()) showCreatePopup.value = true
  }

  return { showCreatePopup, handleCreateStrategy }
}
