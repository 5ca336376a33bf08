const YUAN = new Intl.NumberFormat('zh-CN', { style: 'currency', currency: 'CNY' })

/** Formats ¥1,234.50, with a real minus sign instead of a hyphen. */
export const formatYuan = (amount: number): string => YUAN.format(amount).replace('-', '−')

/** Formats +¥120.00 for income and −¥48.50 for an expense. */
export const formatSignedYuan = ({ type, amount }: { type: string; amount: number }): string =>
  `${type === 'income' ? '+' : '−'}${formatYuan(amount)}`
