import { reactive, ref } from 'vue'
import { belongsToUser } from '@/account/userState'
import { fieldsOf } from '@/api/fields'

const credentialId = ref('')
const accountLabel = ref('')
/** Amounts stay as the service wrote them, with every decimal. */
const availableUsdt = ref<string | null>(null)
const totalAssetsUsdt = ref<string | null>(null)
const marginUsedUsdt = ref<string | null>(null)
const positionCount = ref<number | null>(null)
/** Set by the account card, while it looks for the account and its assets. */
const loading = ref(false)

/** Takes the account's id and label together with the members of the overview reply. */
function setOverview(overview: Readonly<Record<string, unknown>>): void {
  const field = fieldsOf(overview)
  credentialId.value = field.id('credential_id')
  accountLabel.value = field.line('account_label')
  availableUsdt.value = field.line('available_usdt') || null
  totalAssetsUsdt.value = field.line('total_assets_usdt') || null
  marginUsedUsdt.value = field.line('margin_used_usdt') || null
  positionCount.value = field.number('position_count')
}

const reset = () => setOverview({})
belongsToUser(reset)

const portfolio = reactive({
  credentialId,
  accountLabel,
  availableUsdt,
  totalAssetsUsdt,
  marginUsedUsdt,
  positionCount,
  loading,
  setOverview,
  reset,
})

/** The assets of the Bitget account in use. The account card fills it; other screens show it too. */
export const useBitgetPortfolioStore = () => portfolio
