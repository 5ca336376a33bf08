/*
 * Checks the generated sounds through the same HTTP routes that the player uses, so both the
 * recipes and the WAV conversion are covered.
 */
import { WHITE_NOISE_SOUND_LIST } from '../../../src/plugins/whiteNoise/sounds/catalogue'
import { SOUND_LAYERS } from './recipes.ts'
import { soundFiles } from './soundFiles.ts'
import { RATE } from './synthesis.ts'

// `toEqual` compares the order too, so recipes must stand in the same order as the catalogue.
test('there is a recipe for each sound that the app lists', () =>
  expect(WHITE_NOISE_SOUND_LIST.map(({ id, categoryId }) => `${categoryId}/${id}`)).toEqual([...SOUND_LAYERS.keys()]))

test.each(['rain/light-rain.mp3', 'animals/beehive.mp3', 'noise/white-noise.wav'])(
  '%s is long and loud enough, and loops without a click',
  async (file) => {
    const answer = await soundFiles.request(`/${file}`)
    // The samples follow a header of 44 bytes.
    const samples = [...new Int16Array((await answer.arrayBuffer()).slice(44))]
    expect(samples.length / RATE).toBeGreaterThanOrEqual(10)
    const energy = samples.reduce((sum, value) => sum + value * value, 0)
    expect(Math.sqrt(energy / samples.length)).toBeGreaterThan(500)
    const largestStep = samples.reduce(
      (most, value, at) => Math.max(most, Math.abs(value - (samples[at - 1] ?? value))),
      0,
    )
    // On repeating, the last sample is followed by the first. That jump may be no larger than the
    // largest one inside the sound.
    expect(Math.abs(samples[0]! - samples.at(-1)!)).toBeLessThanOrEqual(largestStep)
  },
)

test.each(['/rain/none.mp3', '/__proto__/constructor.mp3', '/rain/toString.mp3'])(
  'there is no sound at %s',
  async (path) => expect((await soundFiles.request(path)).status).toBe(404),
)
