/** What stands around a wish and says nothing of it. */

export const POLITE =
  '(?:小汐|请|麻烦|拜托|你|帮忙|帮|给|我|记得|到时候?|可以|能不能|能|要|得|想|都|再|一会儿?|等会儿?|待会儿?|晚点|[，,、。\\s])*'
export const EDGES = /^[，,。、：:；;\s!！~]+|[，,。、：:；;\s!！~]+$/g
export const PART_OF_DAY = '早上|早晨|上午|下午|傍晚|晚上'
export const REMIND = '(?:提醒|通知|叫|喊)(?:一下|一声|下)?我(?:一下|一声)?'
