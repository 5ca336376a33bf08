import type { InspirationItem } from '@/chat/screen/promptSheet/InspirationSheet'

/** Ideas for a first message. Each prompt tells the assistant to ask the user something first. */
export const STARTER_CARDS: readonly InspirationItem[] = [
  {
    id: 'theme-studio',
    emoji: '🎨',
    title: '换个主题，把 App 变成你喜欢的样子',
    subtitle: '内置配色随手换，也能一句话做专属主题。',
    prompt:
      '我想把 App 换成自己喜欢的主题：先问我喜欢什么风格、什么颜色，想不想用自己的照片或者你生成的图当背景，再帮我做一套专属主题给我预览，我满意了再应用。',
  },
  {
    id: 'memory',
    emoji: '🧠',
    title: '让它记住你的习惯和偏好',
    subtitle: '说一次就记住，以后不用重复。',
    prompt: '想让你更懂我：先问我希望你记住哪些称呼、习惯和偏好，再记下来，以后聊天都按这个来。',
  },
  {
    id: 'photo-search',
    emoji: '📷',
    title: '从相册里翻出旧照片',
    subtitle: '说个大概，岚汐帮你把照片找出来。',
    prompt:
      '我想找以前拍的照片：先问我大概是什么时候、拍的什么、和谁在一起，再从我的相册里找出来给我看，顺便帮我回忆照片里的那天发生了什么。',
  },
  {
    id: 'care-message',
    emoji: '💌',
    title: '帮你把关心说出口',
    subtitle: '想问候谁，岚汐帮你写一句不尴尬的话。',
    prompt:
      '我想问候一个最近没怎么联系的人：先问我和对方是什么关系、想表达什么、怕哪里说尴尬，再帮我写一句自然的话，语气别太客套，顺便给个不打扰的发送时机。',
  },
  {
    id: 'mindfulness',
    emoji: '🧘',
    title: '两分钟把心静下来',
    subtitle: '紧张、睡不着的时候，跟着呼吸走。',
    prompt:
      '我现在有点静不下来，想放松一下：先问我是在公司还是在家、想睁眼还是闭眼，再给我一段几分钟就能做完的呼吸或冥想练习，带着我慢慢来。',
  },
  {
    id: 'meal-idea',
    emoji: '🥗',
    title: '今天吃什么，帮你配',
    subtitle: '照着身体需要的，配一顿省心的饭。',
    prompt:
      '帮我配一顿今天吃得舒服的饭：先问我有没有忌口、想清淡还是想扛饿、手边有些什么食材，再帮我配成一餐，说清主食、蛋白质和菜怎么搭，做起来别太麻烦。',
  },
  {
    id: 'explain-concept',
    emoji: '💡',
    title: '难懂的概念，讲到你懂',
    subtitle: '从生活里找例子，一次讲清一个知识点。',
    prompt:
      '有个概念我总看不明白，想请你讲清楚：先问我卡在哪一步、已经知道哪些，再从生活里的例子讲起，讲完让我用自己的话说一遍，说错了你再纠正我。',
  },
  {
    id: 'trip-plan',
    emoji: '🧳',
    title: '帮你排一次短途旅行',
    subtitle: '时间不多，也能好好出去一趟。',
    prompt:
      '我想出去走一趟，但时间不多。先问我想去哪、几天假期、预算和同行人数，再帮我排一条不赶的路线。成稿给我一份能在手机上点开的旅行攻略，写清每天怎么走、住哪片方便、哪顿值得好好吃。',
  },
  {
    id: 'copy-polish',
    emoji: '🖊️',
    title: '写好的文字，帮你顺一遍',
    subtitle: '删掉拗口的地方，读起来更顺。',
    prompt:
      '我写了一段话想请你顺一遍：先问我这段是发给谁的、想让人记住哪一句，再帮我把拗口和重复的地方改掉，改完告诉我为什么这么改，原话里好的句子留着。',
  },
  {
    id: 'draw',
    emoji: '🎨',
    title: '一句话画一张图',
    subtitle: '海报、头像、插画，说清楚就开画。',
    prompt:
      '我想让你帮我画张图：先问我这张图拿来做什么用、喜欢什么风格、画里要有哪些东西，再画给我看，不满意的地方我改口你就再调。',
  },
]
