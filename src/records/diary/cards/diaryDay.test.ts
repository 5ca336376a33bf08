import { diaryTitle } from './diaryDay'

afterEach(() => void vi.unstubAllEnvs())

test('whoever has flown east with the app open reads the right weekday', () => {
  vi.stubEnv('TZ', 'Asia/Shanghai')
  expect(diaryTitle({ date: '2027-01-04T00:00:00.000Z', time: '21:30' }, '2027-01-04')).toBe('今天 周一 21:30')
})
