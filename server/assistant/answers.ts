/** What 小汐 says to words that are no script word. */

interface Answer {
  about: RegExp
  texts: string[]
  suggestions: [string, string]
}

const ANSWERS: Answer[] = [
  {
    about: /累|困|疲惫|没精神|加班/,
    texts: [
      '听起来今天耗了不少力气。先喝口水，把肩膀放下来，剩下的事可以晚一点再想。',
      '辛苦了。今晚就少做一件事吧，把这件事留给明天精神更好的你。',
    ],
    suggestions: ['帮我减掉一件今天的事', '陪我聊两句'],
  },
  {
    about: /难过|伤心|想哭|委屈|焦虑|烦|压力|孤单/,
    texts: [
      '嗯，我在。不用急着讲清楚，想到哪儿说到哪儿就好。是今天发生了什么，还是已经闷了一阵子？',
      '这种感觉确实不好受。先别急着解决它，慢慢呼一口气，然后告诉我最堵的是哪一块。',
    ],
    suggestions: ['是今天发生的事', '我想写下来'],
  },
  {
    about: /开心|高兴|太好了|成功|终于|通过了|好消息/,
    texts: [
      '真好，隔着屏幕都替你高兴！要不要趁现在记一笔，过几个月再翻到会很甜。',
      '值得庆祝一下！这一路你自己最清楚有多不容易。',
    ],
    suggestions: ['帮我记进日记', '想听听过程吗'],
  },
  {
    about: /计划|目标|安排|待办|任务/,
    texts: [
      '可以，我们从小的开始。你先说说最想推进的那一件，我帮你拆成今天就能动手的一步。',
      '好呀。今天大概有多少完整的时间？我们按这个来排，不排满。',
    ],
    suggestions: ['先做最重要的', '我只有半小时'],
  },
  {
    about: /日记|记录|随记|记一下/,
    texts: ['好，你随口说就行，不用组织语言。今天有没有哪个瞬间，你希望以后还能想起来？'],
    suggestions: ['今天吃到很好吃的', '路上看到了晚霞'],
  },
  {
    about: /睡|晚安|失眠/,
    texts: ['那就把今天放在这里吧，没做完的我替你记着。晚安，做个轻一点的梦。'],
    suggestions: ['晚安', '有点睡不着'],
  },
  {
    about: /早上好|早安|^早/,
    texts: ['早呀！昨晚睡得怎么样？今天想先从哪件小事开始？'],
    suggestions: ['看看今天的待办', '还没睡醒'],
  },
  {
    about: /谢谢|感谢|多谢/,
    texts: ['不客气，能帮上忙就好。', '跟我不用这么客气，随时叫我。'],
    suggestions: ['再问一件事', '先这样'],
  },
  {
    about: /你好|您好|在吗|^hi|^hello|^嗨/i,
    texts: ['在呢。今天过得怎么样？', '你好呀，我是小汐。想聊聊天，还是有事要一起理一理？'],
    suggestions: ['随便聊聊', '帮我理理今天'],
  },
]

const OTHERWISE: Omit<Answer, 'about'> = {
  texts: [
    '我明白你的意思。你自己更倾向哪一边？说说看，我帮你一起掂量。',
    '这个挺有意思的。是什么让你突然想到它？',
    '嗯，我记下了。要是方便，再多说一点细节，我好接得更准。',
    '听着不难，先走一小步试试？做完回来告诉我感觉如何。',
  ],
  suggestions: ['多说一点', '换个话题'],
}

/** The same words in the same chat get another answer the next time. */
export function answerTo(text: string, turn: number): { text: string; suggestions: string[] } {
  const { texts, suggestions } = ANSWERS.find(({ about }) => about.test(text)) ?? OTHERWISE
  return { text: texts[turn % texts.length]!, suggestions }
}
