/** What a habit or a goal is called: whole clauses, as one would write them down, without days, reasons and asides. */
import { titleIn } from '../../gist/titleIn.ts'
import { sumIn } from '../../plugins/finance/readAmounts.ts'
import { viceIn, VICES } from '../goalWishes.ts'
import { LIMIT, TIMES } from '../habitWishes.ts'
import { piecesOf } from '../likeliest.ts'
import { EDGES, HOUR, QUOTES } from '../phrases.ts'
import { readEnd } from '../readEnd.ts'
import type { Hearing } from '../Wish.ts'
import { clausesOf } from './readPlan.ts'

/** Says how one is to be kept to it, from when, or how things stand. */
const ASIDE =
  /^(?:(?:从|打)?(?:今[天晚儿]|明[天儿]|现在|这周|下周|下个?月|[\d一二三四五六七八九十]+[月号])[^，,]{0,3}(?:开始|起|算)|(?:每天|天天)?(?:我)?(?:想|要|得)?(?:坚持|试试)[^，,]{0,5}|(?:我|体重)*(?:现在|目前|已经|手[上里头]有?)[^，,]*|[^，,]*(?:打个?卡|监督|督促|盯|track|看着|[记数][^，,]{0,2}[一-龥]没|陪着?我|问我|问一|数着|记着|提醒|立个|flag|目标|其实[^，,]{0,3}(?:天天|每天)|算一天|说一声|你[说看]).*|(?!(?:.*(?:想|要|得|打算|争取|必须).*)?把).*(?:[^，,]说|[^少]了[吧呀啊]?|坚持不.*|[一-龥]不(?:下来|动|住|够)|[疼肿痛酸胖])|[^，,]{0,5}(?:老|总)(?=[是爱被想忘不说没丢犯让给跟熬觉催喊问掉饿困抽刷看玩吃喝记背发打敷坐坏出]).*|还差.*|[^，,]*[漏坏破旧][^，,]*[得要该][修换]|[帮给替]?我?(?:定|立|设|记|弄|整)(?:一?个|上|一下)|(?:怕|省得|免得|不然|哪怕|哪天|因为|虽然|反正|哈|一定|重要|行不|好不).*|.*(?:重要的事|大事|认真的)|[^，,]{0,6}嫌.*|[他她它].*|[^，,]{0,4}([一-龥])没\1|(?:除了?)?(?:(?:周|星期|礼拜)[一二三四五六日天末][、和跟]?)+(?:除外|不算|休息|例外|不[^，,]{1,2})?|.*(?:够不够|行不行|好不好|算一[次天]).*|能[^，,]{1,2}几天[^，,]*|先[定立试][^\d，,]*|想改|记录?(?:一?下|着|上)?$|.*(?<!及格|分|名)就行|(?:上(?:个?学期|次|回|个?月)|去年)[^，,]*[了过差][^，,]*|[^，,]{0,5}那[场次]|(?:天天|每天)?(?:对着|坐着|站着).*|[^，,]{0,6}(?:医生|大夫|师)[^，,]{0,2}[让叫喊要话]我?多.*)$/i

/** 大夫说一天六千步就行 */
const EACH_SO_MUCH =
  /(?:一天|每[天晚日周]|天天)[^，,\d]{0,5}(?:\d+|[一二两三四五六七八九十百千万]+)(?:[步个杯页遍次组字首圈]|分钟|公里|小时)/

/**
 * Keeps 想 within words such as 冥想, 理想 or 联想, and after 不 or 没, from being cut out as a wish.
 */
const NO_MIDDLE = '(?<![不没联思理梦冥幻着])'
/** 期末数学我想考到120 */
const WANTS = new RegExp(
  `${NO_MIDDLE}(?:我们?|俺|咱)?(?:一直|也|都|还|就|真)?(?:想要?(?![法念象]|起(?!码))|打算|准备(?![好工材])|寻思着?|争取|希望|计划(?!书)|决定|必须|(?<=我)[得要]|力争)(?:能|要|着|把它)?(?=..)`,
  'g',
)
/**
 * Takes off as many openers as stand in a row, but two letters must be left: 我以后早睡 becomes 早睡,
 * while 就得跑 loses 就 alone.
 */
const BEFORE_IT =
  /^(?:[可但]?还是(?=.{3})|说(?=一天|每天)|我们?|俺们?|咱们?|至少|那?之前|那|就|也|还(?=[要得想是])|都|其实|最近(?:在|(?=开始))|一定(?:要|得)?|这[次回]|改成|定(?=[^期时个])|再|又|得|要|必须|能|去(?=[^，,]{0,2}[做练学看写跑])|以后|往后|今后|开始|坚持|是|不如|养成|[从打]?(?:今|明|这|下)[^，,]{0,4}?(?:开始|起)|[^，,]{0,4}(?:医生|大夫|师|教练|爸|妈|儿子|女儿|闺女|媳妇|老婆|老公)[^，,]{0,2}(?:[让叫喊]我?|要我|建议我?)|[，,、\s])+(?=..)/
/**
 * Takes off several endings in a row up to the end of the words: 跑步打卡吧 becomes 跑步. Unlike the
 * openers it leaves no minimum behind, so 打卡 alone becomes '' and is dropped later for its length.
 */
const AFTER_IT =
  /(?:打算|也要?|(?:这|那)个?(?:事儿?|件事|习惯|毛病)?(?:坚持|养成|改)?(?:下[来去])?|坚持下[来去]|的(?:好)?习惯|(?:我)?(?:又)?[总老](?:是|爱)?(?:忘|记不住|坚持不)[^，,]*|天天[做练打来]|每天[做练打来]|我?[想要]?打个?卡|就行|吧|呗|啊|呀|哈|嘛|呢|的话|(?<!把[^，,]{1,20}|[为算])了|哪怕.*|(?:[走做]够?完?了?)?我?就(?:来)?跟你说|(?:的|今天)*第一天|[你您](?:[给帮]我?)?(?:看着|盯|监督|督促|数着|记着).*|我就?(?:满足|知足)了?|这事儿?(?:坚持)*)+$/
/**
 * The pattern is global, which suits `replace`; with `test` or `exec` it would carry its position
 * from one call to the next.
 */
const EACH_DAY = /每一?天(?:都|要)?|天天(?:都)?|每日|日日|从(?:今|明)[天儿](?:开始|起)/g

/** 太极拳我想天天打 */
const ONLY_DOING = /(?<=^[^，,]{2,8})(?:我(?:想|要|都|准备|打算)*[打做练跑读]的?|都?要?[打做练跑读]的)$/
/** 三十个 doesn't tell of what. */
const ONLY_COUNT =
  /^(?:一天|每[天次])?(?:要|得|减到)?[喝背写做走跑练读]?[够完满]?[\d一二两三四五六七八九十半百千]+(?:个?小时|分钟|公里|[个杯页遍次组步]|点半?)?$/

const tidied = (words: string): string => {
  // The order matters, as most of these patterns are tied to the start or the end of the words:
  // the plea for help goes first, then the wish, then the edges, so that openers and endings stand
  // at the very border.
  const bare = words
    .replace(TO_HELP, '')
    .replace(WANTS, '')
    .replace(EDGES, '')
    .replace(BEFORE_IT, '')
    .replace(AFTER_IT, '')
  // Comes last, since it needs the bare end: 太极拳我想天天打, once 天天 is out, is 太极拳我想打, and 我想打 falls
  // off to leave 太极拳.
  return bare.replace(EDGES, '').replace(ONLY_DOING, '')
}

/** 帮我打卡练二胡 */
const TO_HELP =
  /^(?:打个?卡[：:]|[^，,]{0,4}(?:目标|[愿心][望愿])(?:就?是|[：:])?|(?:[你您请来]|小汐)*(?:[帮陪给替](?:着|一下)?我(?!们|家|[爸妈爷奶姥公婆儿女闺老孙弟妹哥姐])|跟我一起|督促我|监督我)(?:一起)?(?:打个?卡|坚持|养成|记[着住得])*)/

/** 给我弄个每天喝八杯水的打卡吧 · 每天8杯水你帮我盯着点 */
const ASKED_FOR =
  /^(?:弄|搞|整|建|设|来|开|加|立|定|做)(?:上|立)?一?个(.*?)的?(?:打个?卡|习惯)[吧呗呀啊嘛哈]*$|[你您](?:可得|得|要|就|来|每天)*(?:[帮给替]我)?(?:监督|督促|盯|看|数|记|管)[着住]?(?:点儿?|一下)?我?$/
/**
 * 弄个每天喝八杯水的打卡吧 keeps what stands between 弄个 and 打卡. For 你帮我盯着点 the group is unset, so `$1` is
 * empty and the phrase is simply dropped.
 */
const withoutAsking = (said: string) => said.replace(TO_HELP, '').replace(ASKED_FOR, '$1')

/** 期末 is also what is sat for. */
const withoutEnd = (hearing: Hearing, clause: string) =>
  /(?:期末|[高中]考)(?![之以]?前)/.test(clause) ? clause : readEnd(hearing, clause).title

/** 咬指甲咬了二十年，想改掉 · 想改掉咬笔头的毛病 */
function toGiveUp(clauses: readonly string[]): string | undefined {
  const all = clauses.join('，')
  const [, named] = /(?:改掉|戒掉)([^，,]{2,10}?)(?:的?(?:坏?毛病|坏?习惯))?(?:$|，)/.exec(all) ?? []
  if (named) return `不${named.replace(/[这那]个$/, '')}`
  // Where 改掉 has no object behind it, the doubled verb tells: in 咬指甲咬了二十年，想改掉 the verb is 咬 and
  // the thing 指甲, which gives 不咬指甲.
  const [, verb, thing] = /(?:^|，)([^，,])([^，,]{1,4})\1了/.exec(all) ?? []
  return verb && /改掉|戒/.test(all) ? `不${verb}${thing}` : undefined
}

/** 少抽烟，一天最多五根 · 不喝奶茶 · 十二点前睡 */
function viceName(clauses: readonly string[]): string | undefined {
  const all = clauses.join('，')
  const [vice, verb = ''] = viceIn(clauses) ?? []
  if (!vice) return undefined
  // The `!` relies on the pattern that `viceIn` found in the clauses matching in their joined text
  // too.
  const thing = vice.exec(all)![0]
  const asleep = thing === '熬夜' && clauses.find((clause) => new RegExp(`${HOUR}[^，,]{0,3}睡`).test(clause))
  if (asleep) return tidied(asleep.replace(EACH_DAY, ''))
  const limit = clauses.find((clause) => LIMIT.test(clause))
  if (limit) {
    // A limit without the thing says nothing alone, so 一天最多五根 is led by 少抽烟; a limit that names
    // the thing stands by itself.
    const told = tidied(limit)
    return told.includes(thing) ? told : `少${verb}${thing}，${told}`
  }
  // 一天抽一包烟，想减到半包
  const less = clauses.find((clause) => /减[到成少]/.test(clause) && !clause.includes(thing))
  // From 一天抽一包烟，想减到半包 this makes 少抽烟，减到半包, as 想 is tidied away.
  if (less) return `少${verb}${thing}，${tidied(less)}`
  if (new RegExp(`少[^，,]{0,2}${verb}|${verb}少`).test(all)) return `少${verb}${thing}`
  return undefined
}

/** 减到76 */
const WEIGHED = /^[减瘦降]到(?:\d{2,3}(?:\.\d)?|[一二三四五六七八九十百]{2,5})(公斤|斤)?$/
function weighed(title: string, text: string): string {
  // A weight without a unit borrows the one used elsewhere: 现在85公斤，想减到76 becomes 体重减到76公斤. If the
  // text has none, the number stays bare.
  const [unit = ''] = /公斤|千克|kg|斤/i.exec(text) ?? []
  const [told, named] = WEIGHED.exec(title) ?? []
  return told ? `体重${title}${named ? '' : unit}` : title
}

/** 隔壁老王天天五点起来打太极 · 我儿子说今年要考年级前五十 · 我跟我孙子说，每天写一页字 */
export const OTHERS_STRIVE =
  /^(?!.*(?:[帮陪替让叫劝]我|你记着|监督|打个?卡|盯|目标|flag|[，,。](?:所以|那)?我(?:也|就|还是)?(?:想(?!起|到|不)|打算|决定|准备)|想[给替帮][他她]))(?:那天|当年|(?:我)?(?:老婆|老公|媳妇)每天|那会儿|那时|小时候|年轻|[^，,]*[，,][他她]们?说|[一-龥]{1,2}(?:哥|姐|总|太太|先生|阿姨|师傅|老板)(?!.*我)|[^，,]{0,6}的(?:娃儿?|孩子|小孩)(?!.*我(?:要|想))|(?:今天|昨天|刚才?)?(?:我们?)?(?:隔壁|邻居|楼[上下]|对门|同事|同学|室友|工友|人家|表[哥姐弟妹]|(?:我|俺)?(?:[阿老]?[爸妈]|公公|婆婆|爷爷|奶奶|外[公婆]|姥[姥爷]|儿子|女儿|闺女|孙子|孙女|外甥|侄[子女]|朋友))(?!.*我(?:也|想|要|打算|得))|[^，,]{0,8}(?:[他她]|儿子|女儿|闺女|孙[子女]|同事|朋友|老板|小伙子)说|[^，,]{0,3}[跟和对](?![你您])[^，,]{1,6}说(?!好))/i

const NUMBERED = /[\d一二两三四五六七八九十半百千]/
const HAS_COUNT = /[\d一二两三四五六七八九十百千万][个幅道本篇首台单分斤名]/
/** 定在二、四、六 */
const LISTED = /(?:定在|放在)?[一二三四五六日](?:、[一二三四五六日])+/
/** 每周跑三次步: how often is told beside the name. */
const withoutTimes = (said: string) =>
  LIMIT.test(said) ? said : said.replace(TIMES, '$1').replace(/^(?:大概|差不多)|的样子|左右$/g, '')

/**
 * A single chosen clause longer than this gives up the naming, for clauses are kept whole. If it's
 * the joined clauses that pass LONGEST, the best one of them stands alone instead.
 */
const LONGEST_CLAUSE = 22
const LONGEST = 28
const SHORT = 12

const EACH_MONTH = /(?:一|每)个?(?:月|周|星期|礼拜)[^，,]*(?:[存攒匀还省放]|拿出)/
/**
 * Captures as few letters as will do before the sign of wear: 手机 from 我手机老卡. `savingName` puts it
 * in place of a closing 新的.
 */
const WORN_OUT = /^(?:我|家里|那个?|这个?|破|老|旧|的)*([一-龥]{2,4}?)(?:又|老|都|也|太|快|跑|坏|不|卡|响|漏|用|旧|破)/
/** 儿子九月份学费要一万二，我想一个月存两千: what it is for, how much that is, and what is put by. */
function savingName(hearing: Hearing, all: readonly string[]): string | undefined {
  const monthly = all.find((said) => EACH_MONTH.test(said) && sumIn(said))
  const others = all.filter((said) => said !== monthly && !/现在|手[上里头]|已经|上个?月|才/.test(said))
  const sumOf = (said: string) => sumIn(said) ?? 0
  // The largest sum beside the monthly one is taken for the aim. The list is copied before
  // sorting, because `others` is needed in its spoken order just below.
  const total = [...others].sort((one, other) => sumOf(other) - sumOf(one))[0] ?? ''
  // The aim has to exceed what is put by each month: 一万二 against 两千 is a plan, while an equal or
  // smaller sum is not, nor is a text with no other sum, which counts as 0.
  if (!monthly || sumOf(total) <= sumOf(monthly)) return undefined
  const tidy = (said: string) =>
    tidied(withoutEnd(hearing, said)).replace(/(?:大概|差不多|估计|怎么也)*[要得](?=[\d一二两三四五六七八九十])/, '')
  const sum = tidy(total)
  // Reversed, so that the clause right before the aim comes first. It is '' where the aim opens
  // the text.
  const [before = ''] = others.slice(0, others.indexOf(total)).reverse()
  // Without numbers and talk of money, fewer than two pieces are left of 大概要一万二: the clause
  // doesn't tell what it is for, and the one before it is asked.
  const isBare =
    piecesOf(
      sum.replace(
        /还差|[\d一二两三四五六七八九十百千万]|大概|差不多|左右|估计|[一二两三四五六七八九十]个人|[要多]|块钱?|元|[存攒]/g,
        '',
      ),
    ).length < 2
  const [, worn = ''] = WORN_OUT.exec(all[0]!) ?? []
  const thing = isBare ? tidy(before).replace(/新的$/, `新${worn || '的'}`) : ''
  const name = [thing, sum, tidied(monthly.replace(/从(?:现在|[这下]个?月)(?:起|开始)/, ''))].filter(Boolean).join('，')
  // Beyond 28 and 12 letters together the monthly part is let go; the thing and its sum stay.
  return name.length <= LONGEST + SHORT ? name : [thing, sum].filter(Boolean).join('，')
}

/** 带爸妈去趟云南，大概要一万二，从现在开始存 */
function withSum(name: string, text: string): string {
  const [sum] = /[\d一二两三四五六七八九十]+(?:\.\d)?[万千百][一二三四五六七八九]?|\d{3,}/.exec(text) ?? []
  // A name that already holds three digits in a row, or 万, 千 or 百, is taken to tell its sum.
  // Otherwise the first sum in the text is added, with 存 before it if the name has no word of
  // saving: 带爸妈去趟云南，存一万二.
  if (!sum || !/[存攒]/.test(text) || /\d{3}|[万千百]/.test(name)) return name
  return `${name}，${/[存攒]/.test(name) ? '' : '存'}${sum}`
}

const OFTEN = /每一?[天日晚早周]|每个?(?:礼拜|星期|月)|天天|日日|一天(?=[^，,]*[\d一二两三四五六七八九十半])/
const IS_MEANT = /想|要|减到|决定|打算|以后|往后|准备/
/** 二十分钟 · 十点以前 · 吃罢早饭吃 */
const HOW_MUCH = /^(?:[^，,]{0,6}[\d一二两三四五六七八九十半百千]|[^，,]{0,3}[早午晚]?[饭睡])[^，,]{0,6}$/
/** 嘴唇都裂了，每天喝八杯水: the clause that tells how often tells what, and the others why. */
function whatIsOften(clauses: readonly string[]): readonly string[] {
  const often = clauses.filter((said) => {
    const name = tidied(withoutTimes(said).replace(EACH_DAY, ''))
    // 泡脚这个事想坚持下来，每天晚上都泡
    const isTold = piecesOf(name.replace(/打算|准备|坚持|工作日|今年|都/g, '')).length > 1
    return isTold && OFTEN.test(said) && !ASIDE.test(said) && !ONLY_COUNT.test(name)
  })
  // 一天讲六节课，每天两杯胖大海
  const chosen = [IS_MEANT, /每|天天|日日/].reduce((left, better) => {
    // Each preference narrows the choice if something is left by it. Of 一天讲六节课，每天两杯胖大海 neither is
    // wished for in words, so both stay, and then 每 picks the second.
    const best = left.filter((said) => better.test(said))
    return best.length ? best : left
  }, often)
  // A clause right after a chosen one is kept if it tells no more than how much or when, such as
  // 二十分钟. If nothing was chosen, all clauses go on to be weighed.
  return chosen.length
    ? clauses.filter((said, at) => chosen.includes(said) || (chosen.includes(clauses[at - 1]!) && HOW_MUCH.test(said)))
    : clauses
}

/** 减肥，啊不是，增肥 */
const TAKEN_BACK = /^[^]{1,80}[，,。！!\s][啊哦噢哎呀诶呃额]*(?:不对|不是|说错了)[，,。！!\s]+(?=.)/

/** A mere count tells by its unit of what it is. */
const BY_UNIT: readonly [unit: string, does: string, thing: string][] = [
  ['杯', '喝', '水'],
  ['页', '[看读]', '书'],
  ['公里', '[跑走骑]', ''],
  ['字', '[写练]', ''],
]
/** 水杯就在手边，一天六杯 · 单词老是背不下来，一天三十个: of the thing that was spoken of before. */
function ofWhat(count: string, { text }: Hearing, learnt: string): string | undefined {
  if (!/[\d一二两三四五六七八九十半百千]/.test(count)) return undefined
  for (const [unit, does, thing] of BY_UNIT) {
    const [found, verb = '', much = ''] =
      new RegExp(`(${does})?((?:[够满完到])?[\\d一二两三四五六七八九十半百千]+${unit})`).exec(count) ?? []
    // The verb used anywhere in the text comes before the usual one. Failing both, 喝看跑写 supplies
    // it: 喝 for 杯, 看 for 页, 跑 for 公里, 写 for 字. So 一天六杯 becomes 一天喝六杯水.
    const [usual = ''] = new RegExp(does).exec(text) ?? new RegExp(does).exec('喝看跑写') ?? []
    const kind = thing === '水' && /[温热]水/.test(text) ? '温水' : thing
    if (found) return count.replace(found, `${verb || usual}${much}${kind}`)
  }
  // A count whose unit tells nothing takes the first words of the learnt title: 单词老是背不下来 gives 单词,
  // hence 单词，一天三十个.
  const [, told = ''] =
    /^([^，,\d]{2,8}?)(?:我|老|总|以前|现在|还是|一直|懒得|也|都|[背记做练写走跑]不|，|,)/.exec(learnt) ?? []
  return told ? `${told}，${count}` : undefined
}

const EXAM = /科目?[一二三四]|驾照|(?:英语|日语)?[四六]级|教资|法考|注会|[一-龥]{2}证|[一-龥]{2}考试/

/** `told` is what the form of the words tells. */
export function planName(hearing: Hearing, kind: 'habit' | 'goal', told = ''): string | undefined {
  // 每天背二十个单词这件事我放弃过三次
  const all = clausesOf(hearing.text.replace(QUOTES, '').replace(TAKEN_BACK, '')).map((each) =>
    // 跳绳以前能跳一千
    each
      .replace(/这[两俩几]?[件个]?事儿?..+$/, '')
      .replace(/(?<=^[^，,]{2,6})(?:以前|原来|从前)(?:都|还|也)*(?:[能会]|可以|天天|每天).+$/, ''),
  )
  // 论文还差两万字，一天写五百
  if (kind === 'habit' && all.length > 1) all[0] = all[0]!.replace(/(?<=^[^，,]{2,6})还[差剩].+$/, '')
  // What is to be given up is looked for before anything else. A `told` that starts with 不 names
  // it already, so `toGiveUp` is skipped, though a limit found by `viceName` still wins.
  const vice = kind === 'habit' ? (viceName(all) ?? (told.startsWith('不') ? undefined : toGiveUp(all))) : undefined
  if (vice) return vice
  // 晚上十点后不刷手机
  if (/^[^，,不]{2,8}后不/.test(told)) return told
  // The wish is taken out of the middle: 不想老熬夜 becomes 不熬夜.
  if (told.startsWith('不')) return told.replace(/^不[想要能]再?(?:动不动就|老是?|总是?)?/, '不').replace(/第一天$/, '')
  const saving = kind === 'goal' ? savingName(hearing, all) : undefined
  if (saving) return saving
  // 先喝杯温水，再称体重，这俩事儿每天都做
  const both = kind === 'habit' ? hearing.words.split(/[，,。]这[两俩][件个]?事/) : []
  // The clauses before 这俩事 are the pair itself, and 再称体重 is tidied to 称体重. Any number but two
  // falls through to the weighing below.
  const pair = both.length > 1 ? clausesOf(both[0]!).map(tidied) : []
  if (pair.length === 2) return pair.join('，')
  const learnt = titleIn(hearing.words, kind)
  // 退休以后想学国画，两年之内画一幅
  const isStep = (said: string) => kind === 'goal' && HAS_COUNT.test(said) && !!readEnd(hearing, said).targetDate
  const clauses = (kind === 'habit' ? whatIsOften(all.map(withoutAsking)) : all).map((said) => {
    const name = tidied(kind === 'goal' ? withoutEnd(hearing, said) : withoutTimes(said).replace(EACH_DAY, ''))
    const bare = name.replace(LISTED, '')
    // Counts how many letters of the clause stand in the learnt title too: with 跑步三公里 learnt, 每次跑步
    // shares two of four, a part of 0.5. Listed weekdays are taken out first, as they would lower
    // it.
    const known = Array.from(bare).filter((letter) => learnt.includes(letter)).length
    return {
      name,
      part: isStep(said) ? 1 : known / (bare.length || 1),
      isAside:
        ASIDE.test(said.replace(TO_HELP, '').replace(/打个?卡$/, '')) && !LIMIT.test(said) && !EACH_SO_MUCH.test(said),
    }
  })
  // The learnt title is a yardstick here and not the name: a clause with 0.4 or more of its
  // letters in it is kept in its own words. A goal's step with a count and an end date has a part
  // of 1 and passes regardless.
  const fit = clauses.filter(({ name, part }) => part >= 0.4 && name.length > 1)
  const meant = fit.filter(({ isAside, name }) => !isAside && name !== '考试')
  const others = clauses.filter(({ isAside, name }) => !isAside && name.length > 1 && name !== '考试')
  // 两年之内画一幅 · 跑步定在二、四、六
  const chosen = meant.length ? meant : others.length && others.length < 3 ? others : fit.slice(0, 1)
  if (!chosen.length || chosen.some(({ name }) => name.length > LONGEST_CLAUSE)) return undefined
  const [best] = [...chosen].sort((a, b) => b.part - a.part)
  const names = chosen.map(({ name }) => name)
  // 看完《平凡的世界》，三月底前看完
  const whole = names.filter((name, at) => !names.slice(0, at).some((each) => each.includes(name))).join('，')
  // 还差三万把老家房子的账还清，今年要还完
  const [fuller] = [...clauses].sort((a, b) => b.name.length - a.name.length)
  // 还完 or 要还完 has lost its object, so the longest clause is taken in its place, if it isn't too
  // long itself.
  const isCut = kind === 'goal' && /^.?.[完掉清]$/.test(whole) && fuller!.name.length <= LONGEST_CLAUSE
  const name = isCut ? fuller!.name : whole.length <= LONGEST ? whole : best!.name
  // 驾照考了两回科二都挂了，三月底前一定要过
  const [exam] = (/^(?:一定|必须|要|得|能|考)*过$/.test(name) && EXAM.exec(hearing.text)) || []
  // A name that is no more than 过 borrows its exam from the text. The leftmost one wins, so
  // 驾照考了两回科二都挂了 gives 驾照考过.
  if (exam) return `${exam}考过`
  const [quit] = /^戒[掉了]?$/.test(name) ? VICES.flatMap(([thing]) => thing.exec(hearing.text) ?? []) : []
  if (quit) return `戒${quit}`
  const named = weighed(name, hearing.text)
  // 给我弄个喝中药的打卡
  if (told && /^(?:弄|搞|整|建|设|来|开|加)一?个/.test(named)) return told
  // Bare is a mere count, or anything without two Han or two Latin letters side by side. From here
  // on such a name must find its subject elsewhere or be given up.
  const isBare = ONLY_COUNT.test(named) || !/\p{Script=Han}{2}|[a-z]{2}/iu.test(named)
  // 全年目标12单
  const [first = ''] = all
  const isAim = kind === 'goal' && /目标/.test(first) && first.length <= SHORT
  // 想减肥，目标一百一
  const [weight = ''] =
    (kind === 'goal' && /减肥|瘦|体重/.test(hearing.text) && /\d{2,3}|一百[^，,]*/.exec(named)) || []
  if (isBare && weight) return `体重减到${weight}`
  // 一个月想跑满八十公里
  if (isBare && kind === 'goal' && /^[跑走读背写做练][满完够]?[^，,]*(?:公里|[页字篇])/.test(named)) return named
  // A goal may fall back on a short first clause with 目标 in it, such as 全年目标12单. A habit gets its
  // thing from `ofWhat`, and if that finds none there is no name.
  if (isBare) return isAim ? first : kind === 'habit' ? ofWhat(named, hearing, learnt) : undefined
  if (kind === 'goal') return withSum(named, hearing.text)
  // 养成早起的习惯，六点吧
  const [, early = ''] = /^早([起睡])[床觉]?$/.exec(named) ?? []
  const [hour = ''] = early ? (new RegExp(HOUR).exec(hearing.text) ?? []) : []
  // 早起 with 六点 in the text becomes 六点起床, and 早睡 with 十点 becomes 十点前睡觉. Without an hour the name
  // goes on unchanged.
  if (hour) return early === '起' ? `${hour}起床` : `${hour}前睡觉`
  // 跳绳现在跳不动，一天两百个
  const much = NUMBERED.test(named)
    ? undefined
    : all.map((said) => said.replace(AFTER_IT, '')).find((said) => EACH_SO_MUCH.test(said) && ONLY_COUNT.test(said))
  // A name without a number takes along the clause that is a mere daily amount: 跳绳，一天两百个.
  return much ? `${named}，${much}` : named
}
