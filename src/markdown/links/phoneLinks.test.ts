import { isSafeLinkHref, toTelHref } from '@/core/navigation/safeLinks'
import { linkifyPhoneNumbers } from './phoneLinks'

test.each([
  ['请打 13812345678。', '请打 [13812345678](tel:13812345678)。'],
  ['+86 138-1234-5678', '[+86 138-1234-5678](tel:+8613812345678)'],
  ['010-12345678 或 0571 1234567', '[010-12345678](tel:01012345678) 或 [0571 1234567](tel:05711234567)'],
  ['客服 95588，10086', '客服 [95588](tel:95588)，[10086](tel:10086)'],
  ['138123456789', '138123456789'],
  ['05711234567', '05711234567'],
  ['订单 20095588', '订单 20095588'],
  ['@pbk95120', '@pbk95120'],
  ['`13812345678`', '`13812345678`'],
  ['```\n13812345678\n```', '```\n13812345678\n```'],
  ['```\n13812345678\n````\n', '```\n13812345678\n````\n'],
  ['    13812345678', '    13812345678'],
  ['[打电话](tel:13812345678)', '[打电话](tel:13812345678)'],
  ['[官网](https://a.cn)10086`x`', '[官网](https://a.cn)[10086](tel:10086)`x`'],
  ['https://a.cn/13812345678', 'https://a.cn/13812345678'],
  ['13812345678@qq.com', '13812345678@qq.com'],
  ['', ''],
])('%j', (text, linked) => {
  expect(linkifyPhoneNumbers(text)).toBe(linked)
})

test('only web, mail and phone addresses are links', () => {
  expect(['https://a.cn', ' HTTP://a.cn', 'mailto:a@b.cn', 'TEL:10086'].every(isSafeLinkHref)).toBe(true)
  expect(['javascript:alert(1)', 'data:text/html,x', 'ftp://a', '/goals', '', undefined].some(isSafeLinkHref)).toBe(
    false,
  )
  expect(toTelHref('8613812345678')).toBe('tel:+8613812345678')
  expect(toTelHref('没有')).toBe('')
})
