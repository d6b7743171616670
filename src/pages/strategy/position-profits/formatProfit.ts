import { formatSignedMoneyText, trimZeros } from '@/ui/format'

/** "+1,234.5679": as exact as the service counts, without zeros at the end. */
export const formatProfit = (value: number | null) => trimZeros(formatSignedMoneyText(value, 4))
