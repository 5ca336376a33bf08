import { joinTimes } from './parseTime.ts'

/**
 * Splits a text into its clauses, without punctuation. A space ends a clause in 午饭 20 晚饭 40, but not between a number
 * and its unit: 买 3 个苹果
 */
export const splitClauses = (text: string): string[] =>
  joinTimes(text)
    .split(
      /[，,。！!；;?？\n]+|(?<=\p{Script=Han}|\d(?!\s+(?:[分天周年个块元斤只张条盒瓶袋箱杯本页次]|小时|星期|礼拜|毫升|公[里斤分]|[千厘]米)))\s+(?=\p{Script=Han})/u,
    )
    .map((clause) => clause.trim())
    .filter(Boolean)
