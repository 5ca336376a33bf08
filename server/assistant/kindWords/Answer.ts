/** How a few words answer whoever tells of themselves, or asks what a friend would be asked. */

export interface Answer {
  about: RegExp
  texts: readonly string[]
  /** Words that it has an answer to. */
  suggestions?: [string, string]
  /** Fits also a question. Anything else would sound like a yes there. */
  isNoYes?: true
  /** Fits whoever asks for it, too: 帮我想想晚饭吃啥 */
  isAdvice?: true
  /** What is told next is heard with the same care. */
  isSad?: true
  /** So is all that follows, for a while. */
  isGrief?: true
  /** One may like to read it again some day. */
  isDear?: true
}

/** Whom people tell of. */
export const OTHERS =
  '(?:[他她它]|妈|爸|爷|奶|姥|外婆|外公|老公|老婆|老伴|孩子|宝|女儿|儿子|孙|哥|姐|弟|妹|叔|姨|舅|婶|嫂|闺蜜|闺女|爱人|对象|客户|领导|亲戚|朋友|室友|同事|同学|猫|狗|小(?![时腿肚心])[一-龥])'
