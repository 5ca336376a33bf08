const YUAN = new Intl.NumberFormat('zh-CN', { style: 'currency', currency: 'CNY' })

/** ¥1,234.50, with the same minus as below. */
export const formatYuan = (amount: number): string => YUAN.format(amount).replace('-', '−')

/** +¥120.00 for what came in, −¥48.50 for what went out. */
export const formatSignedYuan = ({ type, amount }: { type: string; amount: number }): string =>
  `${type === 'income' ? '+' : '−'}${formatYuan(amount)}`
