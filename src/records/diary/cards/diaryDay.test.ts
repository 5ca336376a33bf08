import { diaryTitle } from './diaryDay'

afterEach(() => void vi.unstubAllEnvs())

test('the weekday stays right when the device changes its time zone while the app is open', () => {
  vi.stubEnv('TZ', 'Asia/Shanghai')
  expect(diaryTitle({ date: '2027-01-04T00:00:00.000Z', time: '21:30' }, '2027-01-04')).toBe('今天 周一 21:30')
})
