/** What each sound consists of: layers of noise, and short sounds that are repeated in it. */
import { SECONDS, surf, swell, type Noise, type ShortSound } from './synthesis.ts'

export type Layer = { share: number } & ({ noise: Noise } | { sound: ShortSound; times: number; isSteady?: true })

const noise = (share: number, low: number, high: number, more: Omit<Noise, 'low' | 'high'> = {}): Layer => ({
  share,
  noise: { low, high, ...more },
})
/** A layer that repeats a sound at random moments. */
const some = (share: number, times: number, sound: ShortSound): Layer => ({ share, sound, times })
/** A layer that repeats a sound at regular intervals. */
const each = (share: number, times: number, sound: ShortSound): Layer => ({ share, sound, times, isSteady: true })

const drop: ShortSound = { from: 900, to: 1700, seconds: 0.05 }
const patter: ShortSound = { from: 2500, to: 1200, seconds: 0.025, hiss: 0.8 }
const thud: ShortSound = { from: 180, to: 90, seconds: 0.12, hiss: 0.4, attack: 0.02 }
const click: ShortSound = { from: 3000, to: 1500, seconds: 0.02, hiss: 0.6, attack: 0.02 }
const crackle: ShortSound = { from: 4500, to: 1500, seconds: 0.012, hiss: 0.9, attack: 0.02 }
const crunch: ShortSound = { from: 2600, to: 900, seconds: 0.28, hiss: 1, attack: 0.2 }
const rumble: ShortSound = { from: 130, to: 45, seconds: 4.5, hiss: 1, attack: 0.08 }
const chirp: ShortSound = { from: 3200, to: 4600, seconds: 0.09, attack: 0.3, phrase: 4, gap: 0.13 }
const whistle: ShortSound = { from: 2600, to: 1900, seconds: 0.35, attack: 0.3, phrase: 2, gap: 0.45 }
const cricket: ShortSound = { from: 4500, to: 4500, seconds: 0.5, attack: 0.2, flutter: 32 }
const murmur: ShortSound = {
  from: 170,
  to: 140,
  seconds: 0.35,
  partials: [1, 2, 3, 4],
  hiss: 0.25,
  attack: 0.3,
  phrase: 3,
}
const clink: ShortSound = { from: 2700, to: 2690, seconds: 0.3, partials: [1, 2.7, 4.1], attack: 0.01 }
const bell: ShortSound = { from: 440, to: 439, seconds: 5, partials: [1, 2, 2.76, 5.4], attack: 0.01 }
const beep: ShortSound = { from: 1200, to: 1200, seconds: 0.12, attack: 0.1 }
const hum = (pitch: number): ShortSound => ({
  from: pitch,
  to: pitch,
  seconds: SECONDS,
  partials: [1, 2, 3, 4],
  isLevel: true,
})
const caw: ShortSound = { from: 900, to: 650, seconds: 0.3, partials: [1, 2, 3, 4], hiss: 0.35, attack: 0.15 }

const wind = noise(1, 200, 700, { swell: swell(3, 0.8), sweep: 0.8 })
const room = noise(1, 80, 500)

const RECIPES: Readonly<Record<string, Readonly<Record<string, readonly Layer[]>>>> = {
  nature: {
    river: [noise(1, 300, 1800, { swell: swell(5, 0.3) }), some(0.7, 260, drop)],
    waves: [noise(1, 150, 1600, { swell: surf(2) }), noise(0.4, 2500, 8000, { swell: surf(2) })],
    campfire: [noise(0.35, 60, 350, { swell: swell(7, 0.5) }), some(1, 130, crackle), some(0.5, 9, thud)],
    wind: [wind],
    'howling-wind': [noise(1, 450, 620, { swell: swell(2, 0.9), sweep: 1 }), noise(0.3, 100, 400)],
    'wind-in-trees': [noise(1, 900, 5000, { swell: swell(3, 0.8), sweep: 0.3 }), noise(0.3, 150, 500)],
    waterfall: [noise(1, 200, 6000), noise(0.6, 60, 300)],
    'walk-in-snow': [noise(0.05, 200, 900), each(1, 16, { ...crunch, from: 1800 })],
    'walk-on-leaves': [each(1, 18, { ...crunch, from: 5000, to: 2500 }), some(0.4, 120, crackle)],
    'walk-on-gravel': [each(1, 18, { ...crunch, seconds: 0.2 }), some(0.6, 160, click)],
    droplets: [some(1, 34, { ...drop, seconds: 0.12 })],
    jungle: [noise(0.25, 500, 3000), some(1, 9, chirp), some(0.7, 5, whistle), each(0.4, 20, cricket)],
  },
  rain: {
    'light-rain': [noise(1, 2500, 8000), some(0.6, 400, patter)],
    'heavy-rain': [noise(1, 500, 8000), noise(0.5, 100, 600), some(0.4, 600, patter)],
    thunder: [noise(0.1, 60, 300), some(1, 3, rumble)],
    'rain-on-window': [noise(0.4, 1200, 5000), some(1, 300, { ...patter, from: 1800, to: 900 })],
    'rain-on-car-roof': [noise(0.5, 300, 2500), some(1, 420, { ...thud, from: 600, to: 350, seconds: 0.04 })],
    'rain-on-umbrella': [noise(0.5, 800, 4000), some(1, 420, { ...thud, from: 1100, to: 600, seconds: 0.03 })],
    'rain-on-tent': [noise(0.5, 400, 2000), some(1, 380, { ...thud, from: 350, to: 220, seconds: 0.05 })],
    'rain-on-leaves': [noise(0.8, 2000, 6000), some(0.8, 260, drop)],
  },
  animals: {
    birds: [some(1, 12, chirp), some(0.6, 6, whistle)],
    seagulls: [some(1, 7, { ...caw, from: 1500, to: 1000, seconds: 0.45, hiss: 0.1, phrase: 3, gap: 0.55 })],
    crickets: [each(1, 18, cricket), some(0.4, 10, { ...cricket, from: 3900, to: 3900 })],
    wolf: [some(1, 2, { from: 420, to: 620, seconds: 4, partials: [1, 2], attack: 0.4 })],
    owl: [each(1, 3, { from: 380, to: 340, seconds: 0.5, attack: 0.3, phrase: 2, gap: 0.8 })],
    frog: [some(1, 14, { from: 700, to: 900, seconds: 0.35, partials: [1, 2, 3], flutter: 45, attack: 0.3 })],
    'dog-barking': [
      some(1, 5, { from: 650, to: 320, seconds: 0.16, partials: [1, 2, 3, 4], hiss: 0.3, phrase: 2, gap: 0.4 }),
    ],
    'horse-gallop': [each(1, 24, { ...thud, from: 420, to: 240, phrase: 3, gap: 0.11 })],
    'cat-purring': [
      each(1, 6, { from: 60, to: 55, seconds: 1.9, partials: [1, 2, 3], hiss: 0.5, flutter: 24, attack: 0.3 }),
    ],
    crows: [some(1, 6, { ...caw, phrase: 3, gap: 0.5 })],
    whale: [some(1, 3, { from: 180, to: 420, seconds: 3.5, partials: [1, 2], attack: 0.5 }), noise(0.1, 60, 250)],
    beehive: [each(1, 1, hum(210)), each(0.8, 1, hum(237)), noise(0.3, 200, 900, { swell: swell(7, 0.6) })],
    woodpecker: [some(1, 5, { ...click, from: 1300, to: 900, phrase: 12, gap: 0.05 }), some(0.2, 4, chirp)],
    chickens: [some(1, 14, { ...caw, from: 520, to: 760, seconds: 0.14, hiss: 0.15, phrase: 3, gap: 0.22 })],
    cows: [some(1, 3, { from: 150, to: 190, seconds: 1.8, partials: [1, 2, 3, 4, 5], attack: 0.3 })],
    sheep: [some(1, 5, { from: 420, to: 360, seconds: 0.9, partials: [1, 2, 3, 4], flutter: 9, attack: 0.15 })],
  },
  urban: {
    highway: [noise(1, 80, 900, { swell: swell(4, 0.6) }), noise(0.4, 900, 3000, { swell: swell(4, 0.8) })],
    road: [noise(1, 80, 1200, { swell: surf(3) })],
    'ambulance-siren': [
      each(1, 12, { from: 960, to: 960, seconds: 0.5, partials: [1, 3], phrase: 1 }),
      each(0.8, 6, { from: 770, to: 770, seconds: 1, partials: [1, 3], attack: 0.5 }),
    ],
    'busy-street': [
      noise(1, 80, 900, { swell: swell(5, 0.5) }),
      some(0.6, 30, murmur),
      some(0.3, 3, { ...beep, from: 420, to: 420, seconds: 0.4, partials: [1, 1.26] }),
    ],
    crowd: [some(1, 70, murmur), noise(0.4, 250, 1500)],
    traffic: [
      noise(1, 60, 600, { swell: swell(3, 0.5) }),
      some(0.4, 4, { ...beep, from: 380, to: 380, seconds: 0.5, partials: [1, 1.26, 2] }),
    ],
    fireworks: [some(1, 6, { ...rumble, from: 300, seconds: 1.2, attack: 0.01 }), some(0.5, 150, crackle)],
  },
  places: {
    cafe: [some(1, 60, murmur), some(0.4, 14, clink), noise(0.4, 200, 1500)],
    airport: [
      noise(1, 100, 900),
      some(0.6, 40, murmur),
      each(0.4, 1, { ...bell, from: 660, to: 660, seconds: 2, phrase: 3, gap: 0.6 }),
    ],
    church: [some(1, 3, { ...bell, from: 220, to: 220 }), noise(0.15, 100, 600)],
    temple: [each(1, 2, { ...bell, from: 130, to: 129, seconds: 6 }), each(0.4, 12, { ...thud, from: 520, to: 480 })],
    'construction-site': [each(1, 20, { ...clink, from: 900, to: 880 }), noise(0.7, 80, 700, { swell: swell(2, 0.7) })],
    underwater: [
      noise(1, 50, 320, { swell: swell(3, 0.5) }),
      some(0.4, 40, { ...drop, from: 250, to: 600, seconds: 0.1 }),
    ],
    'crowded-bar': [some(1, 80, murmur), some(0.5, 26, clink), noise(0.4, 200, 1800)],
    'night-village': [
      each(1, 14, cricket),
      some(0.3, 2, { from: 380, to: 340, seconds: 0.5, phrase: 2, gap: 0.8 }),
      noise(0.2, 150, 600),
    ],
    'subway-station': [
      noise(1, 60, 900, { swell: surf(1) }),
      some(0.4, 30, murmur),
      each(0.3, 2, { ...beep, phrase: 3, gap: 0.2 }),
    ],
    office: [room, some(0.6, 70, click), some(0.3, 12, murmur)],
    supermarket: [room, some(0.7, 40, murmur), some(0.5, 12, beep)],
    carousel: [
      each(1, 24, { from: 780, to: 780, seconds: 0.35, partials: [1, 2] }),
      each(0.7, 16, { from: 520, to: 520, seconds: 0.4, partials: [1, 2] }),
      noise(0.2, 200, 900),
    ],
    laboratory: [each(0.6, 1, hum(120)), each(0.6, 6, beep), noise(0.7, 300, 1500)],
    'laundry-room': [noise(1, 80, 600, { swell: swell(12, 0.8) }), each(0.5, 24, thud)],
    restaurant: [some(1, 80, murmur), some(0.6, 40, clink), noise(0.3, 200, 1200)],
    library: [room, some(0.4, 5, { ...crunch, from: 5000, to: 3000, seconds: 0.4 }), some(0.2, 6, thud)],
  },
  transport: {
    train: [noise(1, 80, 800), each(0.9, 12, { ...thud, phrase: 2, gap: 0.18 })],
    'inside-a-train': [noise(1, 60, 400), each(0.5, 10, { ...thud, phrase: 2, gap: 0.2 })],
    airplane: [noise(1, 80, 700), each(0.3, 1, hum(95))],
    submarine: [noise(1, 40, 220), each(0.5, 2, { from: 1050, to: 1040, seconds: 3, attack: 0.01 })],
    sailboat: [
      noise(1, 250, 1500, { swell: surf(3) }),
      some(0.3, 5, { from: 240, to: 310, seconds: 0.5, hiss: 0.3, partials: [1, 2, 3] }),
    ],
    'rowing-boat': [
      each(1, 5, { ...crunch, from: 1500, to: 500, seconds: 1 }),
      some(0.4, 60, drop),
      noise(0.15, 200, 900),
    ],
  },
  things: {
    keyboard: [some(1, 90, click), some(0.5, 14, { ...thud, from: 400, to: 250, seconds: 0.05 })],
    typewriter: [some(1, 60, { ...click, seconds: 0.05 }), each(0.4, 2, { ...bell, from: 2100, to: 2100, seconds: 1 })],
    paper: [some(1, 8, { ...crunch, from: 6000, to: 3500, seconds: 0.6 })],
    clock: [each(1, 12, click), each(0.7, 24, { ...click, from: 2000, to: 1200 })],
    'wind-chimes': [some(1, 16, { ...bell, from: 1500, to: 1500, seconds: 2.5 }), noise(0.1, 200, 700)],
    'singing-bowl': [each(1, 2, { ...bell, from: 210, to: 210, seconds: 6, partials: [1, 2.71, 5.1] })],
    'ceiling-fan': [noise(1, 80, 700, { swell: swell(36, 0.6) })],
    dryer: [noise(1, 150, 2500), each(0.4, 1, hum(180))],
    'slide-projector': [
      noise(1, 200, 1200),
      each(0.3, 1, hum(100)),
      each(0.5, 3, { ...click, seconds: 0.08, phrase: 2, gap: 0.2 }),
    ],
    'boiling-water': [noise(0.6, 300, 1500), some(1, 420, { ...drop, from: 300, to: 700 })],
    bubbles: [some(1, 130, { ...drop, from: 350, to: 1000, seconds: 0.08 })],
    'tuning-radio': [
      noise(1, 500, 4000, { swell: swell(5, 0.7), sweep: 1 }),
      some(0.5, 5, { from: 400, to: 2200, seconds: 1.2, attack: 0.4 }),
    ],
    'morse-code': [
      each(1, 8, { ...beep, from: 640, to: 640, seconds: 0.08, phrase: 3, gap: 0.16 }),
      each(0.9, 4, { ...beep, from: 640, to: 640, seconds: 0.26 }),
      noise(0.1, 500, 3000),
    ],
    'washing-machine': [noise(1, 60, 500, { swell: swell(9, 0.8) }), noise(0.4, 400, 1800, { swell: surf(9) })],
    'vinyl-effect': [noise(0.25, 1000, 6000), some(1, 160, crackle)],
    'windshield-wipers': [each(1, 8, { ...crunch, from: 900, to: 500, seconds: 0.7 }), noise(0.4, 1500, 6000)],
  },
  noise: {
    'white-noise': [noise(1, 1, 12_000)],
    'pink-noise': [noise(1, 20, 250), noise(0.8, 250, 1500), noise(0.7, 1500, 9000)],
    'brown-noise': [noise(1, 15, 120), noise(0.25, 100, 500)],
  },
}

/** The layers of each sound, by its path below "/sounds/" without the extension. */
export const SOUND_LAYERS: ReadonlyMap<string, readonly Layer[]> = new Map(
  Object.entries(RECIPES).flatMap(([category, sounds]) =>
    Object.entries(sounds).map(([id, layers]) => [`${category}/${id}`, layers] as const),
  ),
)
