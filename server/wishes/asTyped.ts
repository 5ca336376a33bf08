/** 写日记：洋牡丹 像揉皱的晚霞: what is kept in a diary or a note stays word for word. */
import { addToDiary, writeDiary, writeJotting } from '../tools/diaryTools.ts'
import type { Hearing, Reply } from './Wish.ts'

const KEPT = [addToDiary, writeDiary, writeJotting].map(({ name }) => name)

/** What `asMeant` changes between the words. */
const MARK = /[\s,，、!！?？;；:：~～]/

/** Where `content` stands in the words, whatever marks are between its letters. */
function typed(content: string, isLast: boolean, words: string): string | undefined {
  const places = [...words.matchAll(new RegExp(`[^${MARK.source.slice(1)}`, 'g'))].map(({ index }) => index)
  const letters = places.map((at) => words[at]).join('')
  const sought = content.replace(new RegExp(MARK, 'g'), '')
  const whole = letters.indexOf(sought)
  // Thanks in the midst of it were taken for manners.
  const from = whole < 0 && isLast ? letters.indexOf(content.split(MARK)[0]!) : whole
  if (!sought || from < 0) return undefined
  const end = whole < 0 ? words.length : places[whole + sought.length - 1]! + 1
  const [softly] = /^[\s!！?？~～哈哦噢嘛呗哟呐咯喽]*/.exec(words.slice(end))!
  return (words.slice(places[from], end) + softly).trim()
}

export function asTyped(reply: Reply | undefined, { text, words, earlier }: Hearing): Reply | undefined {
  const deeds = reply?.deeds?.map((deed) => {
    if (!KEPT.includes(deed.tool.name)) return deed
    const { content } = deed.input as { content: string }
    const said = [words, ...earlier.slice(0, 1)].map((each) => typed(content, text.endsWith(content), each))
    return { ...deed, input: { ...(deed.input as object), content: said.find(Boolean) ?? content } }
  })
  return deeds ? { ...reply, deeds } : reply
}
