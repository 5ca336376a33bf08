/** Finds credentials in a text, so that every view can mask them. */
import { findWithinMarks, replaceMatches, type TextMatch } from '../links/findWithinMarks'

export interface SecretSpan {
  start: number
  end: number
  secret: string
}

/** Keys with a known prefix. The prefix stays readable, the rest is masked. */
const KEY_SHAPES = [
  ['[a-z]{2}_sk_', '[\\w-]{16,}'],
  ['sk-(?:proj-|ant-|svcacct-|admin-)?', '[\\w-]{20,}'],
  ['(?:[a-z]{2}_)?sk_', '[\\w-]{20,}'],
  ['[sr]k_(?:live|test)_', '[A-Za-z\\d]{16,}'],
  ['gh[pousr]_', '[A-Za-z\\d]{30,}'],
  ['github_pat_', '\\w{30,}'],
  ['xox[bapres]-', '[A-Za-z\\d-]{10,}'],
  ['AKIA', '[A-Z\\d]{16}\\b'],
  ['LTAI', '[A-Za-z\\d]{12,}'],
  ['AIza', '[\\w-]{35}'],
  ['hf_', '[A-Za-z\\d]{30,}'],
  ['gsk_', '[A-Za-z\\d]{20,}'],
].map(([prefix, rest]) => new RegExp(`\\b(${prefix})(${rest})()`, 'g'))

const ASSIGNED_NAMES =
  'api[_-]?key|access[_-]?token|refresh[_-]?token|client[_-]?secret|app[_-]?secret|secret[_-]?key|token|password|passwd'
const TOKEN_VALUE = '[\\w.~+/=-]{20,}'
/** Bold text may end before or after the colon: `**密码**：…`, `**密码：**…`, `密码：**…**`. */
const BOLD = '\\s*(?:\\*{1,3}\\s*)?'
/**
 * The colon is optional. Two parts of this pattern must never match the same blanks: the search in a very long row of
 * blanks would take minutes.
 */
const MAYBE_SIGN = `${BOLD}(?:[：:=]\\s*)?(?:\\*{1,3}\\s*)?`
const CARD_DIGITS = '\\d[\\d -]{13,21}\\d'

interface SecretForm {
  /** Three groups: the text before the value, the value, and the text after it. Only the value is masked. */
  pattern: RegExp
  mask: (value: string) => string
  isSecret: (value: string) => boolean
}

const notPlaceholder = (value: string): boolean => !isPlaceholderSecret(value)
const stars = (): string => '*****'

const KEY_FORMS: SecretForm[] = KEY_SHAPES.map((pattern) => ({ pattern, mask: stars, isSecret: notPlaceholder }))

/** Values that are only recognisable by the label before them, such as `密码：`. */
const LABELLED_FORMS: SecretForm[] = [
  {
    pattern: new RegExp(`\\b((?:${ASSIGNED_NAMES})${BOLD}[:=]${BOLD}["'\`]?)(${TOKEN_VALUE})(["'\`]?)`, 'gi'),
    mask: stars,
    isSecret: notPlaceholder,
  },
  { pattern: new RegExp(`\\b(Bearer\\s+)(${TOKEN_VALUE})()`, 'g'), mask: stars, isSecret: notPlaceholder },
  {
    pattern: new RegExp(
      `((?:(?:登录|支付|交易|账号|账户)?(?:密码|口令)|password|passwd|pwd|pass)${BOLD}[：:=]${BOLD}["'\`]?)([\\w!@#$%^&*()+\\-=;,.?/~\\\\|]{6,64})()`,
      'gi',
    ),
    mask: maskSecretValue,
    isSecret: notPlaceholder,
  },
  {
    pattern: new RegExp(
      `((?:银行卡|信用卡|储蓄卡|借记卡|卡号|card\\s*(?:number|no\\.?))${MAYBE_SIGN})(${CARD_DIGITS})()`,
      'gi',
    ),
    mask: maskSecretValue,
    isSecret: isCardNumber,
  },
]

const CODE_FORMS: SecretForm[] = [
  {
    pattern: new RegExp(
      `((?:有效期限?|exp(?:iry|ires)?|valid\\s*(?:thru|through))${MAYBE_SIGN})(\\d{2}\\s*/\\s*\\d{2,4})()`,
      'gi',
    ),
    mask: () => '**/**',
    isSecret: notPlaceholder,
  },
  {
    pattern: new RegExp(`((?:CVV2?|CVC2?|安全码|校验码)${MAYBE_SIGN})(\\d{3,4}\\b)()`, 'gi'),
    mask: () => '***',
    isSecret: notPlaceholder,
  },
]

const BARE_CARD: SecretForm = {
  pattern: /\b()(\d{4}(?:[ -]\d{4}){3,4})\b()/g,
  mask: maskSecretValue,
  isSecret: isCardNumber,
}

/** An example or a reference, not a secret: `your_key`, `<token>`, `process.env.KEY`. */
export const isPlaceholderSecret = (value: string): boolean =>
  /your[_-]|xxx|\*\*\*|<[^>]*>|placeholder|change[_-]?me|process\.env|env\[|\.env/i.test(value)

/** Whether a text has 16 to 19 digits with a valid check digit. */
export function isCardNumber(value: string): boolean {
  const digits = value.replace(/\D/g, '')
  if (digits.length < 16 || digits.length > 19) return false
  const sum = Array.from(digits)
    .reverse()
    .reduce((total, digit, place) => {
      const doubled = Number(digit) * (place % 2 ? 2 : 1)
      return total + (doubled > 9 ? doubled - 9 : doubled)
    }, 0)
  return sum % 10 === 0
}

export function maskSecretValue(value: string): string {
  const text = value.trim()
  if (isCardNumber(text)) return `**** **** **** ${text.replace(/\D/g, '').slice(-4)}`
  if (/^\d{2}\s*\/\s*\d{2,4}$/.test(text)) return '**/**'
  return /^\d{3,4}$/.test(text) ? '***' : '*****'
}

const FORMS = [...KEY_FORMS, ...LABELLED_FORMS, BARE_CARD, ...CODE_FORMS]

/** A quick check that saves most texts the full search. */
const HINT =
  /_|sk-|xox|AKIA|LTAI|AIza|token|key|secret|pass|pwd|密码|口令|Bearer|卡|card|\d{4}[ -]\d{4}|有效期|exp|valid|cv[cv]|安全码|校验码/i

/** Punctuation after a password doesn't belong to it: `(密码：abc123456), …`. */
function withoutSentenceMarks(text: string, find: TextMatch): TextMatch {
  const value = text.slice(find.from, find.to)
  const [marks] = (value.includes('(') ? /[,;]+$/ : /[,;)]+$/).exec(value) ?? []
  const to = find.to - (marks?.length ?? 0)
  return marks ? { ...find, to, end: to } : find
}

const findSecrets = (text: string, { pattern, isSecret }: SecretForm): TextMatch[] =>
  findWithinMarks(text, pattern)
    .map((find) => withoutSentenceMarks(text, find))
    .filter(({ from, to }) => isSecret(text.slice(from, to)))

/**
 * The part of the text that a masked chip replaces. In `密码：abc123456` it includes the label, but in
 * `**密码**：abc123456` it is only the password. Otherwise the chip would also replace the second `**`, and the user would
 * see the first one.
 */
const spanOf = (text: string, { start, from, to, end }: TextMatch) =>
  text.slice(start, from).includes('*') ? { start: from, end: to } : { start, end }

export function detectSecrets(text: string): SecretSpan[] {
  if (!text || !HINT.test(text)) return []
  const found = FORMS.flatMap((form) => findSecrets(text, form).map((find) => spanOf(text, find))).sort(
    (a, b) => a.start - b.start || b.end - a.end,
  )
  const spans: SecretSpan[] = []
  for (const { start, end } of found) {
    const last = spans[spans.length - 1]
    if (last && start < last.end) {
      last.end = Math.max(last.end, end)
      last.secret = text.slice(last.start, last.end)
    } else spans.push({ start, end, secret: text.slice(start, end) })
  }
  return spans
}

export const hasSecrets = (text: string): boolean => detectSecrets(text).length > 0

export function maskSecretsInText(text: string): string {
  if (!text || !HINT.test(text)) return text
  return FORMS.reduce(
    (masked, form) =>
      replaceMatches(
        masked,
        findSecrets(masked, form),
        ({ start, from, to, end }) =>
          masked.slice(start, from) + form.mask(masked.slice(from, to)) + masked.slice(to, end),
      ),
    text,
  )
}

export function maskSecretForDisplay(secret: string): string {
  const masked = maskSecretsInText(secret)
  return masked === secret ? '*****' : masked
}
