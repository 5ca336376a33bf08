const YUAN = new Intl.NumberFormat('zh-CN', { style: 'currency', currency: 'CNY' })

/** Formats an amount as ¥1,234.50, with a real minus sign instead of a hyphen. */
export const formatYuan = (amount: number): string => YUAN.format(amount).replace('-', '−')

/** Formats income as +¥120.00 and an expense as −¥48.50. */
export const formatSignedYuan = ({ type, amount }: { type: string; amount: number }): string =>
  `${type === 'income' ? '+' : '−'}${formatYuan(amount)}`
