import { detectSecrets, maskSecretForDisplay, maskSecretsInText } from './detectSecrets'

const key = 'a1B2'.repeat(10)
const card = '4111 1111 1111 1111'

test.each([
  ['密码：13812345678', '密码：*****'],
  ['登录口令=abc%def', '登录口令=*****'],
  ['密码：123', '密码：123'],
  [`api_key: "${key}"`, 'api_key: "*****"'],
  ['api_key=your_key_goes_right_here', 'api_key=your_key_goes_right_here'],
  [`Authorization: Bearer ${key}`, 'Authorization: Bearer *****'],
  [`sk-proj-${key}`, 'sk-proj-*****'],
  [`token=ghp_${key}`, 'token=ghp_*****'],
  [`卡号 ${card}，有效期 12/28，CVV 123`, '卡号 **** **** **** 1111，有效期 **/**，CVV ***'],
  [`转给 ${card}`, '转给 **** **** **** 1111'],
  ['订单 4111 1111 1111 1112', '订单 4111 1111 1111 1112'],
  ['**密码：13812345678**，密码：**13812345678**', '**密码：*******，密码：*********'],
  ['今天走了 6000 步', '今天走了 6000 步'],
])('%s', (text, masked) => {
  expect(maskSecretsInText(text)).toBe(masked)
  expect(detectSecrets(text).length > 0).toBe(text !== masked)
})

test('a very long row of blanks is processed quickly', () =>
  expect(detectSecrets(`卡号${' '.repeat(200_000)}`)).toEqual([]))

test('overlapping secrets become one', () => {
  const text = `密码：sk-${key} 完`
  expect(detectSecrets(text).map(({ secret }) => secret)).toEqual([`密码：sk-${key}`])
})

test('a secret of an unknown form is masked completely', () => {
  expect(maskSecretForDisplay('绿萝的名字')).toBe('*****')
})
