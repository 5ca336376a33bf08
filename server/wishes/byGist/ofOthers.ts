/** What others do with their own lives is told, and nothing for the user to do: 小赵说他周五要去深圳面试 */
import { SURNAMES } from '../mannerWishes.ts'
import { DAY, PART_OF_HOUR } from '../phrases.ts'
import type { Hearing, Reply } from '../Wish.ts'
import { SHORT } from './shares.ts'

/** Those whom the user lives with, or cares for. */
const FAMILY =
  '爸妈|父母|[老阿]?[爸妈]妈?爸?|爹|娘|爷爷|奶奶|外[公婆]|姥[姥爷]|公公|婆婆|老[公婆伴]儿?|媳妇儿?|爱人|先生|太太|对象|[男女]朋友|儿子|[女闺]女|女儿|孙[子女]|孩子他?[爸妈]?|[老小]大|老二|娃儿?|宝宝|那口子'
const KIN =
  '(?:大|二|三|四|小|老|表|堂)?(?:哥哥?|姐姐?|弟弟?|妹妹?|叔叔?|姑姑?|姨妈?|舅舅?|伯伯?|婶|嫂子?)夫?|岳[父母]|丈[人母]娘?|儿媳妇?|女婿|外甥女?|侄[子女儿]|亲戚|亲家|前[夫妻]'
const NAMED = `[老小][${SURNAMES}](?!家|[一-龥]?(?:虾|家的?[^，,]{0,4}店))|[${SURNAMES}][一-龥]?(?:哥|姐|总|叔叔?|伯|婶|嫂|工|姨|阿姨|大爷|大妈|奶奶|老师|医生|大夫|师傅|经理|主任|老板|律师)`
const OTHERS = `(?:${KIN}|${NAMED}|[他她](?!妈的)们?|人家|有个?人|有个[^，,]{1,4}|老板娘?|领导|经理|主管(?![护药])|组长|班长|工头|房东|同[事学桌]|室友|舍友|闺蜜|哥们|朋友|邻居|战友|徒弟|师[傅父兄姐弟妹]|学[长姐弟妹]|班主任|老师|教练|前台|实习生|(?:隔壁|楼[上下]|对门)[^，,的]{0,4})`
/** 我们厂这个月订单少，每周休三天 */
const AT_WORK = /^(?:我们?|俺们?|咱们?)?(?:[厂村]里?|公司|学校|单位|小区|物业|食堂|车间)/
const BEFORE = `^(?:听说|据说|原来|好像|刚才?|还有|哎呀?|唉|昨[天晚]|今[晚早]|${DAY}|${PART_OF_HOUR}|[，,\\s]){0,6}(?:(?:我|俺|咱)们?(?:家|班上?|公司|单位|组里?|部门|店里?|村里?|寝室|宿舍)?的?|那个?)?`
const OF_FAMILY = new RegExp(`${BEFORE}(?:${FAMILY})(?![的们])`)
const OF_OTHERS = new RegExp(`${BEFORE}${OTHERS}(?!们?的)`)

/** 笑死我了 is only a sigh, and 我妈 somebody else. */
const NOT_ME = new RegExp(`[死坏哭乐气吓愁急烦累]我了?|(?:我|俺|咱)们?家?的?(?:${FAMILY}|${KIN})`, 'g')
/** 李总周五要方案 · 王姐周六来拿蛋糕 · 我妈周五出院: there is something to do for the user. */
const CONCERNS =
  /[我俺咱你]|(?<![出原将近])来(?!得及|自|着)|到[家站货店了]|上门|出院|手术|聚[会餐]|团建|复[查诊]|体检|生日|大寿|满月|婚礼|喜酒|家长会|疫苗|拆线|要(?![去考搬走住回])|[订约催等取拿交签接送]|看[房车]|记|提醒|忘|让(?![他她])|带(?![着他她娃]|孩子)|得(?![很挺不好太到了])|必须|准备|还没/
const IS_AWAY =
  /出[差国]|飞|去[^，,]{1,6}(?:玩|面试|旅|出差|上班|实习)|回(?:老家|娘家|国)|面试|[离辞]职|跳槽|请假|休假|退[伍休]|加班|值班|相亲/
const SPENDS = /[买卖花赚挣凑]|份子|首付|工资|一[天个]月?[\d一二两三四五六七八九]|票/
/** 我爸退休金四千三 */
const EARNS = /^(?:的?(?:退休金|养老金|工资|年薪|月薪)|[^，,]{0,4}一个月)[^到发领]*$/
const GIVES = /打(?!车|的|折|牌)|[给汇寄转发收拿交借欠]|还(?![行不可好没是])|(?<!首)付|一共|AA/i

/** 女儿谈了个对象 · 教练说我再瘦五斤就能参赛: nothing of it is kept unasked. */
export const isSaidOfOthers = (text: string): boolean =>
  /了|说我/.test(text) &&
  !/\d|[想要得记忘]|打算|争取/.test(text) &&
  (OF_OTHERS.test(text) || OF_FAMILY.test(text) || /^[^，,我]{1,4}说我/.test(text))

/** 俺爹昨天赶集买了头小猪，八百五: it may be of the same purse, or not. */
export const isOfFamily = ({ deeds = [] }: Reply, { text }: Hearing): boolean =>
  deeds.length === 1 &&
  deeds[0]!.tool.name === 'create_finance_record' &&
  OF_FAMILY.test(text) &&
  !GIVES.test(text.replace(NOT_ME, '')) &&
  !/[我俺咱]/.test(text.replace(NOT_ME, ''))

/** Whether a record of it would be one of somebody else's life. */
export function isTheirOwn({ deeds = [], wanted }: Reply, { text }: Hearing): boolean {
  const all = (wanted?.deeds ?? deeds).map(({ tool }) => tool.name)
  const isStriving = all.every((name) => /create_(?:goal|habit|schedule)/.test(name))
  if (isStriving && AT_WORK.test(text) && !/[我俺咱](?!们?[厂村公学单小物食车])/.test(text)) return true
  const isOther = OF_OTHERS.test(text)
  if (!all.length || (!isOther && !OF_FAMILY.test(text))) return false
  const rest = text.replace(isOther ? OF_OTHERS : OF_FAMILY, '').replace(NOT_ME, '')
  if (isStriving) return !/[我俺咱你]|生日|忌日|纪念/.test(rest)
  if (all.every((name) => name === 'create_finance_record'))
    return (isOther ? SPENDS : EARNS).test(rest) && !GIVES.test(rest) && !/[我俺咱]/.test(rest)
  if (!all.every((name) => /^create_todos?$/.test(name))) return false
  return !CONCERNS.test(rest) && (isOther || IS_AWAY.test(rest) || rest.length > SHORT)
}
