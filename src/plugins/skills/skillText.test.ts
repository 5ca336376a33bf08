/*
 * Checks how front matter is separated from the body, and how form fields are limited and trimmed.
 */
import { bodyOf, faultsOf, trimmed } from './skillText'

// Without a closing "---" nothing is split off, and a later "---" stays in the body.
test.each([
  ['---\nname: a\n---\n\n# 步骤', '# 步骤'],
  ['---\r\nname: a\r\n---\r\n\r\n一\r\n二\r\n', '一\n二'],
  ['---\nname: a\n没有结尾', '---\nname: a\n没有结尾'],
  ['---\nname: a\n---\n一\n---\n二', '一\n---\n二'],
  ['一\n---\n二', '一\n---\n二'],
])('%j is edited as %j', (content, body) => expect(bodyOf(content)).toBe(body))

test('a field may be exactly as long as its limit, and spaces around a name are removed', () => {
  const full = {
    name: '字'.repeat(40),
    description: '字'.repeat(500),
    whenToUse: '字'.repeat(300),
    body: '字'.repeat(20_000),
  }
  expect(faultsOf(full)).toEqual({})
  // Two fields are one character too long, so two faults are expected.
  expect(Object.keys(faultsOf({ ...full, name: `${full.name}字`, whenToUse: `${full.whenToUse}字` }))).toHaveLength(2)
  expect(faultsOf({ name: ' ', description: '', whenToUse: '', body: '' })).not.toHaveProperty('whenToUse')
  expect(trimmed({ body: ' 一 ', name: ' 新 ' })).toEqual({ body: ' 一 ', name: '新' })
})
