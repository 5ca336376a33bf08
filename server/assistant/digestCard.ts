export const digestCard = (date: string) => ({
  type: 'daily_digest',
  id: `digest-${date}`,
  date,
  status: 'ready',
  intro: '昨晚你写到江上的雾，今天挑的都离水不远。',
  book: { kind: 'book', bookTitle: '瓦尔登湖', author: '梭罗', reason: '写清晨湖面的那一章，和你昨晚那段很近' },
  articles: [
    { title: '滨江步道三期本周末开放', comment: '离你常走的那段只隔一座桥' },
    { title: '起雾的早晨，跑步要不要改时间', comment: '能见度低时靠内侧跑就好' },
  ],
})
