import { createSilentWavUrl } from '@/media/audio/createSilentWavUrl'
import type { Specimen } from './Specimen'

export const contentSpecimens = (): Specimen[] => [
  {
    name: 'AI 网页卡片',
    description: '把内容做成一张网页，点开全屏看，也能下载 HTML。',
    tags: ['工具产物', '云任务交付', '可下载'],
    card: { type: 'webpage', id: 'demo-webpage', token: 'demo-webpage', title: '清明回家的三天' },
  },
  {
    name: 'AI 合成音频',
    description: '把文字读成声音，在聊天里就能播放。',
    tags: ['工具产物', '聊天内播放', '语音合成'],
    card: {
      type: 'audio',
      id: 'demo-audio',
      filename: '睡前故事.wav',
      size: 1_536_044,
      url: createSilentWavUrl({ durationSeconds: 192 }),
    },
  },
  {
    name: '音乐卡片',
    description: '从你的音乐库里点一首歌，点开进入全屏播放器。',
    tags: ['音乐库', '点播', '可在后台播放'],
    card: {
      type: 'music',
      id: 'demo-music',
      filename: '退潮.wav',
      title: '退潮',
      artist: '小汐',
      album: '海边的四月',
      duration: 214,
      size: 3_424_000,
      url: createSilentWavUrl({ durationSeconds: 1 }),
    },
  },
  {
    name: '网盘整理清单',
    description: '列出要新建的目录和要移动的文件，确认之前什么都不会动，重新打开也还在。',
    tags: ['工具产物', '需确认', '可回放'],
    card: {
      type: 'drive_change_proposal',
      id: 'demo-drive-change',
      status: 'pending',
      summary: '截图按年归档，票据单独放，证件照收进私密空间',
      folders: [
        { name: '2026', path: '截图存档/2026' },
        { name: '医疗', path: '票据/医疗' },
      ],
      moves: [
        { filename: 'IMG_0311.png', from: '我的网盘', to: '截图存档/2026' },
        { filename: '牙科收费单.pdf', from: '我的网盘', to: '票据/医疗' },
      ],
      privates: ['身份证正反面.jpg'],
      applied: null,
      errors: [],
    },
  },
]
