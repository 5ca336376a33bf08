const BEFORE =
  '(?:小汐|麻烦|拜托|请|帮忙|帮|给|我|你|想|要|能不能|可不可以|可以|能|现在|还是|就|再|算了|这个?|[，,、\\s])*'
const AFTER = '(?:吧|吗|呗|啊|呀|哦|嘛|好吗|好不好|可以吗|行吗|行不行|行不|不|谢谢[你您]?|[，,。.!！~～?？\\s])*'
/** 有点睡不着，… */
const REASON = '(?:[^，,。!！?？；;\\n]{1,20}[，,。!！；;\\s]+)?'

/** …，太吵了: it holds no second wish, and no other clause went before. */
const WHY = '(?:(?<=^[^，,。!！；;\\n]*)[，,。!！；;\\s]+(?![换放来改调把帮])[^，,。!！?？；;\\s]{1,20}[。!！~]*)?'

/** A whole sentence that asks for this, however politely. What tells of it holds other words. */
export const asking = (words: string): RegExp => new RegExp(`^${REASON}${BEFORE}(?:${words})${AFTER}${WHY}$`, 'i')

/** 来一段 · 放点 */
export const SOME = '[一几两段个次点些套会儿下首]*'
