/**
 * Serves sounds such as "/sounds/rain/light-rain.mp3". Each is generated on the first request, as WAV, whatever the
 * extension.
 */
import { Hono } from 'hono'
import { SOUND_LAYERS, type Layer } from './recipes.ts'
import { filteredNoise, mix, randomOf, repeatShortSound, toWav } from './synthesis.ts'

const made = new Map<string, Buffer<ArrayBuffer>>()

function makeSound(name: string, layers: readonly Layer[]): Buffer<ArrayBuffer> {
  const random = randomOf(name)
  const draw = (layer: Layer) =>
    'noise' in layer
      ? filteredNoise(layer.noise, random)
      : repeatShortSound(layer.sound, layer.times, !!layer.isSteady, random)
  return toWav(mix(layers.map((layer) => [draw(layer), layer.share])))
}

/** `undefined` when there is no sound with this name. An example of a name is "rain/light-rain". */
export function soundNamed(name: string): Buffer<ArrayBuffer> | undefined {
  const layers = SOUND_LAYERS.get(name)
  const sound = made.get(name) ?? (layers && makeSound(name, layers))
  if (sound) made.set(name, sound)
  return sound
}

export const soundFiles = new Hono().get('/:category/:file', (c) => {
  const { category, file } = c.req.param()
  const sound = soundNamed(`${category}/${file.replace(/\.(mp3|wav)$/, '')}`)
  if (!sound) return c.notFound()
  return c.body(sound, 200, { 'Content-Type': 'audio/wav', 'Cache-Control': 'public, max-age=604800' })
})
