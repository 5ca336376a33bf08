/** The quotes of `GoalQuoteCard`. */
export const GOAL_QUOTES: readonly { text: string; author: string }[] = [
  { text: '千里之行，始于足下。', author: '老子' },
  { text: '不积跬步，无以至千里。', author: '荀子' },
  { text: '路漫漫其修远兮，吾将上下而求索。', author: '屈原' },
  { text: '长风破浪会有时，直挂云帆济沧海。', author: '李白' },
  { text: '纸上得来终觉浅，绝知此事要躬行。', author: '陆游' },
  { text: '咬定青山不放松，立根原在破岩中。', author: '郑燮' },
  { text: '欲穷千里目，更上一层楼。', author: '王之涣' },
  { text: '世上本没有路，走的人多了，也便成了路。', author: '鲁迅' },
  { text: '慢慢来，比较快。', author: '佚名' },
  { text: '今天走的一小步，明天就在身后。', author: '佚名' },
  { text: '种一棵树最好的时间是十年前，其次是现在。', author: '佚名' },
  { text: '把一件小事做完，比想十件大事更近。', author: '佚名' },
  { text: '星光不问赶路人，时光不负有心人。', author: '佚名' },
  { text: '敢开始，就已经走在路上。', author: '佚名' },
  { text: '日子一天天过，事情一点点成。', author: '佚名' },
]
