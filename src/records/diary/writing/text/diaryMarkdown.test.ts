import { EditorState } from '@codemirror/state'
import { markdownToPlainText } from '@/markdown/markdownToPlainText'
import { parseMarkdown } from '@/markdown/parseMarkdown'
import { prepareMarkdown } from '@/markdown/prepareMarkdown'
import { diaryLanguage } from './diaryLanguage'
import type { TextMark } from './formattedText'
import { pairedMarks } from './pairedMarks'
import { breakLine, toggleList } from './textLists'
import { activeMarks, tidyMarks, toggleMark } from './textMarks'

/**
 * Creates an editor state from a text in which "|" is the caret, and two "|" enclose the selection. "·" stands for the
 * invisible `PLACEHOLDER`.
 */
function read(example: string): EditorState {
  const text = example.replace('·', '\u2060')
  const [before = '', within, after] = text.split('|')
  const doc = text.replaceAll('|', '')
  const head = after === undefined ? before.length : before.length + within!.length
  return EditorState.create({
    doc,
    selection: { anchor: before.length, head },
    extensions: [diaryLanguage, pairedMarks],
  })
}

function write(state: EditorState): string {
  const { from, to, empty } = state.selection.main
  const doc = state.doc.toString().replace('\u2060', '·')
  return `${doc.slice(0, from)}|${doc.slice(from, to)}${empty ? '' : '|'}${doc.slice(to)}`
}

test.each<[TextMark, string, string]>([
  ['bold', '今天|风大|', '今天**|风大|**'],
  ['bold', '今天**|风大|**', '今天|风大|'],
  ['bold', '**标题：|**正文', '**标题：**|正文'],
  ['bold', '**标|题：**正文', '标|题：正文'],
  ['bold', '今天|', '今天**|·**'],
  ['bold', '今天**|·**', '今天|'],
  ['bold', '今天**<u>|·</u>**', '今天<u>|·</u>'],
  ['italic', '**|风大|**', '***|风大|***'],
  ['italic', '***|风大|***', '**|风大|**'],
  ['underline', '今天 <u>风|大</u>', '今天 风|大'],
  ['highlight', '|- 帽子\n\n- 两瓶水 |', '- ==|帽子==\n\n- ==两瓶水|== '],
  ['strike', '|一 ~~二~~ 三|', '~~|一 二 三|~~'],
  ['bold', '**|风大**\n\n- **雨大|**', '|风大\n\n- 雨大|'],
  ['bold', '今天**风大**|雨大|', '今天**风大|雨大|**'],
  ['underline', '**|风大**\n\n**雨大|**', '<u>**|风大**</u>\n\n<u>**雨大|**</u>'],
  ['highlight', '今天**风|大** 雨|大', '今天**风==|大==** ==雨|==大'],
  ['bold', '今天**风大**|', '今天**风大|**'],
  ['underline', '5**|公里|**', '5<u>**|公里|**</u>'],
  ['underline', '5**|·**', '5<u>**|·**</u>'],
  ['bold', 'Day **1 |·**', 'Day **1** |'],
  ['italic', '**风大*雨大*|**', '**风大*雨大|***'],
])('%s turns %s into %s', (mark, before, after) => {
  const state = read(before)
  expect(write(state.update(toggleMark(state, mark)).state)).toBe(after)
})

test.each([
  ['**标题|**', '**标题**\n**|·**'],
  ['**标题**\n**|·**', '**标题**\n\n**|·**'],
  ['- <u>**牛奶|**</u>', '- <u>**牛奶**</u>\n- <u>**|·**</u>'],
  ['- 牛奶\n- <u>**|·**</u>', '- 牛奶\n\n<u>**|·**</u>'],
  ['**|标题**', '\n**|标题**'],
  ['1. 牛|奶', '1. 牛\n2. |奶'],
  ['江***风大**|*雨|', '江***风大***\n|'],
])('Enter in %s gives %s', (before, after) => {
  const state = read(before)
  expect(write(state.update(breakLine(state)).state)).toBe(after)
})

test.each([
  ['**大|风** 江|面', '', '**大|**面'],
  ['大|风 **江|面**', '雾', '大雾|**面**'],
  ['**大风|**江面|', '雾', '**大风**雾|'],
  ['**大风**|\n|**江面**', '', '**大风|江面**'],
  ['~~**大|风**~~', '一\n\n二', '~~**大**~~一\n\n二~~**|风**~~'],
  ['大风**|江面**', ' ', '大风 **|江面**'],
])('in %s, the marks stay in pairs if the selected text becomes %j', (before, text, after) => {
  const state = read(before)
  expect(write(state.update(state.replaceSelection(text), { userEvent: 'input' }).state)).toBe(after)
})

test('the marks stay in pairs if an input method replaces text across the end of bold words', () => {
  const state = read('**大|风**江|面')
  const typed = state.update(state.replaceSelection('n'), { userEvent: 'input.type.compose.start' })
  expect(write(typed.state)).toBe('**大n|**面')
})

test.each([
  ['今天**|·**', '今天|'],
  ['Day **1 |·**', 'Day **1** |'],
  ['脏话****|', '脏话****|'],
  ['脏话**|**', '脏话**|**'],
])('when the caret leaves %s, only marks that the editor has added are removed', (before, after) => {
  const state = read(before)
  expect(write(state.update({ changes: tidyMarks(state) }).state)).toBe(after)
})

test('the toolbar shows the formats of the text at the caret', () => {
  const marksAt = (text: string) => activeMarks(read(text))
  expect(marksAt('**标题：**正|文')).toEqual([])
  expect(marksAt('**标题|：**正文')).toEqual(['bold'])
  expect(marksAt('很***粗又|斜***的')).toEqual(['bold', 'italic'])
  expect(marksAt('~~不|要，~~要')).toEqual(['strike'])
})

test.each([
  ['bullet', '  - mi|lk', 'mi|lk'],
  ['ordered', '  - mi|lk', '1. mi|lk'],
  ['bullet', '12. mi|lk', '- mi|lk'],
  ['bullet', 'abc|def', '- abc|def'],
  ['bullet', 'a|bc|d', 'a|bc|d'],
] as const)('a %s list: %s becomes %s', (kind, before, after) => {
  const state = read(before)
  expect(write(state.update(toggleList(state, kind)).state)).toBe(after)
})

test.each([
  ['138****5678，2*3*4，好的^_^ 谢谢^_^，真好~~~ 哈哈~~~', []],
  ['[开心]今天，a==b 且 c==d', []],
  ['[腾讯会议]: https://a.cn/b', []],
  ['~~~好的呀~~~\n>_< 好累', []],
  ['~~~ts\na\n~~~', ['~~~', '~~~']],
  ['> 引', ['>']],
  ['*斜*，==亮==，[[重磅] 新品](https://a.cn)', ['*', '*', '==', '==', '[', ']', '(', ')']],
])('in %s only real marks are read as marks', (text, marks) => {
  const found: string[] = []
  const tree = diaryLanguage.parser.parse(text)
  tree.iterate({
    enter: ({ name, from, to }) => {
      if (name.endsWith('Mark')) found.push(text.slice(from, to))
    },
  })
  expect(found).toEqual(marks)
})

/** The marks of emphasis that the editor finds in a text, and those that the chat finds in it when it shows a reply. */
function emphasisOf(text: string) {
  const inEditor: string[] = []
  diaryLanguage.parser.parse(text).iterate({
    enter: ({ name, from, to }) => {
      if (/^(Emphasis|Highlight)Mark$/.test(name)) inEditor.push(text.slice(from, to))
    },
  })
  const tokens = parseMarkdown(prepareMarkdown(text)).flatMap(({ children }) => children ?? [])
  const inReply = tokens.filter(({ tag }) => /^(em|strong|mark)$/.test(tag)).map(({ tag, markup }) => markup || tag)
  return { inEditor, inReply: inReply.map((mark) => (mark === 'mark' ? '==' : mark)) }
}

test.each([
  ['牛奶*2，面包*3，苹果*5', [], '牛奶*2，面包*3，苹果*5'],
  ['牛奶*2瓶 面包*3个、鸡蛋*12', [], '牛奶*2瓶 面包*3个、鸡蛋*12'],
  ['* 牛奶*2\n* 面包*3', [], '牛奶*2\n面包*3'],
  ['**牛奶*2，面包*3**', ['**', '**'], '牛奶*2，面包*3'],
  ['*重点*3个，**要事**2件', ['*', '*', '**', '**'], '重点3个，要事2件'],
  ['共*3 个重点*内容，*好*', ['*', '*', '*', '*'], '共3 个重点内容，好'],
  ['*重要*，牛奶*2，*面包*', ['*', '*', '*', '*'], '重要，牛奶*2，面包'],
  ['**标题：**abc', ['**', '**'], '标题：abc'],
  ['iOS**「设置」**里', ['**', '**'], 'iOS「设置」里'],
  ['洗菜 ==> 切菜==>下锅', [], '洗菜 ==> 切菜==>下锅'],
  ['跑步5==公里==，==喝水==8杯', ['==', '==', '==', '=='], '跑步5公里，喝水8杯'],
  ['==火==要大 ==> 翻炒', ['==', '=='], '火要大 ==> 翻炒'],
])('editor, reply and plain text agree on %s', (text, marks, plain) => {
  expect(emphasisOf(text)).toEqual({ inEditor: marks, inReply: marks })
  expect(markdownToPlainText(text)).toBe(plain)
})
