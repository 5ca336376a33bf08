import { addMessage } from '../messages.ts'
import { billsOf, readBill } from '../plugins/finance/bills.ts'
import { newTodo, todosOf } from '../resources/todos.ts'
import { createTestServer } from '../testServer.ts'
import { findAnswer } from './findAnswer.ts'
import { memoriesOf, newMemory } from './memories.ts'

const UNRELATED = `楼下的桂花开了，香了一路 今天开会开了三个小时 路上堵车，晚到了二十分钟 想学做蛋糕，先买个电子秤 昨晚梦到小时候住的院子
这家咖啡不错，下次带朋友来 同事小李今天生日，大家一起切了蛋糕 新买的鞋有点磨脚，得穿几天 手机屏幕摔裂了一道 医院人真多，排了两个小时的队
电话打了一上午，嗓子都哑了 老板又让我加班，真烦 刚跑完五公里，腿都软了 孩子今天考了满分，特别开心 我早上习惯喝一杯温水 密码锁没电了，折腾半天才进门
我有点想家了 周末把衣柜理了一遍 傍晚去公园走了一圈 项目上线了，老板请喝奶茶 回家路上看到很大的月亮 扔了两袋旧衣服 中午和同事吃了麻辣烫 看了两集剧就睡了`

const DAY = '2026-03-12'
type Row = [kind: string, told: string, asked: string]
const TOLD: Row[] = [
  ['memory', '小满对花生过敏', '小满不能吃什么来着，对啥过敏'],
  ['memory', '母亲的忌日是腊月初九', '我妈忌日哪天'],
  ['memory', '保险柜密码是左三右七左一', '保险箱怎么开'],
  ['memory', 'My locker number is 52', 'what is my locker number'],
  ['note', '木工老赵 15022223333，一天四百', '木工的手机号'],
  ['note', '借给老周两千块，说好年底还', '谁借了我的钱'],
  ['note', '豆瓣酱和花椒放在橱柜最上面一格', '花椒搁哪儿了'],
  ['note', '导师说论文第三章要重写，数据不够', '导师对论文有什么意见'],
  ['note', '阿姨每周二和周六来打扫', '保洁阿姨星期几来'],
  ['chat', '我把护照放在行李箱的夹层里了', '护照在哪里'],
  ['chat', '我把冬天的被子收到床底的箱子里了', '厚被子收哪去了'],
  ['todo', '期末考试', '考试是什么时候'],
  ['bill', '给猫打疫苗', '猫打疫苗花了多少钱'],
]

async function start() {
  const { world, signIn } = createTestServer()
  const { id } = (await signIn()).user
  const tell: Record<string, (text: string) => void> = {
    memory: (text) => memoriesOf(world).insert(id, newMemory(text)),
    note: (content) => addMessage(world, id, { content, source: 'daily_note' }),
    chat: (content) => addMessage(world, id, { content }),
    todo: (title) => todosOf(world).insert(id, newTodo({ title, date: DAY, time: null }, null)),
    bill: (description) =>
      billsOf(world).insert(id, readBill({ description, amount: 80, type: 'expense', category: '其他', date: DAY })),
  }
  for (const text of UNRELATED.split(/\s/)) tell.note!(text)
  for (const [kind, text] of TOLD) tell[kind]!(text)
  const ask = (question: string, typed = question) => {
    // As in the app, the question is already in the chat when the search begins. The search must not return it.
    tell.chat!(typed)
    return findAnswer(world, id, question)
  }
  return { world, id, ask }
}

test('an answer is found among many other records, even if the question uses other words', async () => {
  const { ask } = await start()
  expect(TOLD.map(([, , asked]) => [asked, ask(asked)?.text])).toEqual(TOLD.map(([, told, asked]) => [asked, told]))
})

test.each(['姑姑家的地址是什么', '洗衣机保修到哪年', '谁送了我那条围巾'])(
  'no answer is made up: %s',
  async (question) => {
    const { ask } = await start()
    expect(ask(question)?.isSure).toBeFalsy()
  },
)

test('a question is not its own answer, even if a model has rephrased it', async () => {
  const { ask } = await start()
  expect(ask('下周三几点去医院复查', '我下周三几点去医院来着？')).toBeUndefined()
})

test('nothing is found in the private space', async () => {
  const { world, id, ask } = await start()
  const media = world.records.table('media')
  const recording = media.insert(id, { type: 'audio', filename: 'a.mp3', size: 1 })
  addMessage(world, id, { content: '体检结果是贫血', source: 'daily_note', audioFileId: recording.id })
  expect(ask('体检结果怎么样')?.text).toBe('体检结果是贫血')
  media.update(recording, { privacy: true })
  expect(ask('体检结果怎么样')).toBeUndefined()
})
