import { ref } from 'vue'
import { requireLogin } from '@/account/gates'
import { trackClick } from '@/api/analytics'

/**
 * Where a user makes a strategy of his own:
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
