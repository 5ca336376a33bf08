/*
 * Expands compact lists of ids and labels into sounds with their addresses, once, when the module
 * loads. The result exists grouped by category for choosing and as one flat list for lookups.
 * Selections are found by filtering that flat list, so the order written here is also the order of
 * sounds in names and texts.
 */
import { CDN_BASE_URL } from '@/core/platform/cdnHost'

export interface WhiteNoiseSound {
  /**
   * Must be unique across all categories, because volumes are stored by this id alone. It is also
   * the file name in `src`. After a rename, saved mixes no longer find the sound.
   */
  id: string
  label: string
  src: string
  categoryId: string
}

export interface WhiteNoiseCategory {
  id: string
  title: string
  sounds: readonly WhiteNoiseSound[]
}

/** `list` contains pairs of id and label, separated by spaces. */
function category(id: string, title: string, list: string, ending = 'mp3'): WhiteNoiseCategory {
  // Line breaks count as separators too, so a label must not contain a space. One would shift all
  // later pairs.
  const words = list.trim().split(/\s+/)
  // Even positions hold ids and odd ones labels: "river 河流 waves 海浪" gives sounds at 0 and 2, with
  // labels from 1 and 3.
  const sounds = words.flatMap((soundId, at) =>
    at % 2
      ? []
      : [
          {
            id: soundId,
            label: words[at + 1]!,
            src: `${CDN_BASE_URL}/sounds/${id}/${soundId}.${ending}`,
            categoryId: id,
          },
        ],
  )
  return { id, title, sounds }
}

export const WHITE_NOISE_SOUNDS: readonly WhiteNoiseCategory[] = [
  category(
    'nature',
    '自然',
    `river 河流 waves 海浪 campfire 篝火 wind 风声 howling-wind 呼啸的风 wind-in-trees 风吹树林 waterfall 瀑布
     walk-in-snow 踏雪 walk-on-leaves 踩落叶 walk-on-gravel 踩碎石 droplets 水滴 jungle 丛林`,
  ),
  category(
    'rain',
    '雨声',
    `light-rain 细雨 heavy-rain 大雨 thunder 雷声 rain-on-window 雨打窗户 rain-on-car-roof 雨打车顶
     rain-on-umbrella 雨打雨伞 rain-on-tent 雨打帐篷 rain-on-leaves 雨打树叶`,
  ),
  category(
    'animals',
    '动物',
    `birds 鸟鸣 seagulls 海鸥 crickets 蟋蟀 wolf 狼嚎 owl 猫头鹰 frog 青蛙 dog-barking 狗吠 horse-gallop 马蹄声
     cat-purring 猫呼噜 crows 乌鸦 whale 鲸歌 beehive 蜂巢 woodpecker 啄木鸟 chickens 鸡叫 cows 牛叫 sheep 羊叫`,
  ),
  category(
    'urban',
    '城市',
    `highway 高速公路 road 马路 ambulance-siren 救护车鸣笛 busy-street 繁华街道 crowd 人群 traffic 车流
     fireworks 烟花`,
  ),
  category(
    'places',
    '场所',
    `cafe 咖啡馆 airport 机场 church 教堂 temple 寺庙 construction-site 工地 underwater 水下 crowded-bar 热闹酒吧
     night-village 夜晚村庄 subway-station 地铁站 office 办公室 supermarket 超市 carousel 旋转木马
     laboratory 实验室 laundry-room 洗衣房 restaurant 餐厅 library 图书馆`,
  ),
  category(
    'transport',
    '交通',
    'train 火车 inside-a-train 火车车厢内 airplane 飞机 submarine 潜水艇 sailboat 帆船 rowing-boat 划船',
  ),
  category(
    'things',
    '物品',
    `keyboard 键盘 typewriter 打字机 paper 纸页 clock 时钟 wind-chimes 风铃 singing-bowl 颂钵 ceiling-fan 吊扇
     dryer 烘干机 slide-projector 幻灯机 boiling-water 烧水声 bubbles 气泡 tuning-radio 收音机调频
     morse-code 摩斯电码 washing-machine 洗衣机 vinyl-effect 黑胶唱片 windshield-wipers 雨刮器`,
  ),
  category('noise', '噪声', 'white-noise 白噪音 pink-noise 粉噪音 brown-noise 棕噪音', 'wav'),
]

/**
 * Keeps the order of the categories, so rain sounds come before birds however the user picked
 * them.
 */
export const WHITE_NOISE_SOUND_LIST = WHITE_NOISE_SOUNDS.flatMap(({ sounds }) => sounds)
