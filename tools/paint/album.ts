/*
 * Describes photos, clips and talks in tables and turns them into flat lists, each entry with its
 * output file and, for photos and clips, its captions in English and Russian and a shot for the
 * darkroom. The key of a table entry becomes the file name of what is made. What an entry leaves
 * out is filled in while the lists are built, and what it does say wins over those defaults. The
 * talks at the end refer to clips by their finished paths, so they depend on the keys of the table
 * above them. The lists are built once, when the module is loaded.
 */
import type { Shot } from './darkroom'
import type { Sound } from './sound'

/**
 * Sizes in pixels, to be spread into an entry; this one is 4 to 5. Entries spread the size first,
 * so that a width or height written after it would win.
 */
const upright = { width: 1080, height: 1350 }
/**
 * 3 to 4: as wide as `upright`, but 90 pixels higher.
 */
const tall = { width: 1080, height: 1440 }
const square = { width: 1080, height: 1080 }
/**
 * 3 to 2, the only one of the four that is wider than high.
 */
const wide = { width: 1080, height: 720 }

/**
 * A photo's entry. `Partial` makes all settings of a shot optional, and the fields declared again
 * below become required or get another meaning: here `scene` is a bare name, without folder or
 * ending.
 */
interface Scene extends Partial<Shot> {
  /** The file in photos/; when absent, it has the photo's name. */
  scene?: string
  /**
   * Required again, because `photos` fills in no size of its own, unlike `clips`.
   */
  width: number
  height: number
  /**
   * Both languages are required, so a caption that lacks one of them does not pass the type check.
   */
  en: string
  ru: string
}

/**
 * The key does two jobs: it names the finished picture and, unless `scene` says otherwise, the
 * scene it is taken of. An entry with `scene` takes another picture of a scene that is there
 * already: `dunes_all_around` exposes photos/dunes.glsl at 1800 × 600 and becomes
 * photos/dunes_all_around.webp, beside the photo made by `dunes` itself. Renaming a key therefore
 * also changes which scene is looked for, if the entry has no `scene`.
 */
const scenes: Record<string, Scene> = {
  misty_mountains: { ...upright, en: 'Up before the sun. Worth it.', ru: 'Встали раньше солнца. Не зря.' },
  coffee: { ...square, en: 'First coffee, then the world.', ru: 'Сначала кофе, потом весь мир.' },
  evening_sea: {
    ...upright,
    en: 'The sea did all the talking tonight.',
    ru: 'Сегодня говорило только море.',
  },
  sleeping_cat: {
    ...square,
    en: 'He has had a very long day of nothing.',
    ru: 'Тяжёлый день: ничего не делал.',
  },
  city_bokeh: { ...upright, glow: 0.2, en: 'The city after rain.', ru: 'Город после дождя.' },
  white_stairs: {
    ...tall,
    en: 'Every staircase here ends in blue.',
    ru: 'Здесь каждая лестница ведёт в синеву.',
  },
  sushi: {
    ...square,
    en: 'Somebody said sushi. The rest is a blur.',
    ru: 'Кто-то сказал «суши». Дальше не помню.',
  },
  starry_lake: {
    ...upright,
    glow: 0.15,
    en: 'No signal. Perfect reception.',
    ru: 'Связи нет. Зато как видно!',
  },
  gold_silk: { ...square, en: 'Texture study no. 4.', ru: 'Этюд о фактуре № 4.' },
  balloons: { ...upright, en: 'Good morning from 300 metres.', ru: 'Доброе утро с высоты 300 метров.' },
  cacti: { ...square, en: 'My roommates. Low maintenance.', ru: 'Мои соседи. Неприхотливые.' },
  skyline: {
    ...wide,
    glow: 0.22,
    en: 'Blue hour, ten minutes long.',
    ru: 'Синий час длиной в десять минут.',
  },
  doughnuts: { ...square, en: 'One for each of us. Maybe.', ru: 'Каждому по одному. Наверное.' },
  arches: { ...tall, gain: 1.5, en: 'Walking from light to light.', ru: 'От света к свету.' },
  cherry_blossom: {
    ...upright,
    en: 'Two weeks a year. Look up.',
    ru: 'Две недели в году. Поднимите голову.',
  },
  northern_lights: {
    ...upright,
    en: 'Minus twenty, and nobody wanted to go in.',
    ru: 'Минус двадцать, а в дом никто не хотел.',
  },
  citrus: { ...square, en: 'Winter vitamins, sorted by colour.', ru: 'Зимние витамины, по цветам.' },
  wing: { ...tall, en: 'Window seat, always.', ru: 'Только у окна.' },
  cat_on_the_sill: { ...upright, en: 'She runs this neighbourhood.', ru: 'Весь район под её присмотром.' },
  dunes: { ...wide, en: 'Not a single footprint but ours.', ru: 'Ни одного следа, кроме наших.' },
  macarons: { ...upright, en: 'Architecture you can eat.', ru: 'Архитектура, которую можно съесть.' },
  shore_from_above: { ...upright, en: 'Guess which towel is mine.', ru: 'Угадайте, какое полотенце моё.' },
  jellyfish: { ...tall, glow: 0.25, en: 'Ghosts in a good mood.', ru: 'Привидения в хорошем настроении.' },
  fried_egg: { ...square, en: 'Sunday, in one pan.', ru: 'Воскресенье в одной сковороде.' },
  cabin_in_snow: {
    ...upright,
    glow: 0.15,
    en: 'Whoever arrives last brings the wood.',
    ru: 'Кто приедет последним, несёт дрова.',
  },
  light_trails: {
    ...upright,
    glow: 0.3,
    en: 'Sixty seconds of everybody going home.',
    ru: 'Шестьдесят секунд: все едут домой.',
  },
  golden_beads: { ...square, en: 'Playing with light again.', ru: 'Снова играю со светом.' },
  jungle_leaves: { ...upright, en: 'The greenhouse is my new office.', ru: 'Оранжерея — мой новый кабинет.' },
  sailing_boat: {
    ...upright,
    glow: 0.15,
    en: 'Night watch. Nobody else awake.',
    ru: 'Ночная вахта. Больше никто не спит.',
  },
  sunlit_forest: { ...tall, en: 'Forest, 7 in the morning.', ru: 'Лес, семь утра.' },
  fireworks: { ...upright, glow: 0.3, en: 'Happy everything, everyone!', ru: 'Всех со всем!' },
  puppy: { ...upright, en: 'This is Plum. Plum has questions.', ru: 'Это Слива. У Сливы есть вопросы.' },
  pancakes: { ...upright, en: 'Breakfast got out of hand.', ru: 'Завтрак вышел из-под контроля.' },
  pool_house: { ...upright, en: 'Out of office.', ru: 'Меня нет на месте.' },
  chess: { ...wide, en: 'Your move, grandpa.', ru: 'Твой ход, дедушка.' },
  vases: {
    ...upright,
    en: 'Made the white one myself. Only the third try.',
    ru: 'Белая — моя работа. Всего с третьей попытки.',
  },
  camper: { ...wide, en: 'Home is wherever the engine stops.', ru: 'Дом там, где глохнет мотор.' },
  reading_corner: {
    ...upright,
    glow: 0.2,
    en: 'Rain outside, chapter nine inside.',
    ru: 'За окном дождь, на столе девятая глава.',
  },
  spiral_stairs: {
    ...tall,
    gain: 2,
    en: 'Do not drop your phone here.',
    ru: 'Главное — не уронить здесь телефон.',
  },
  autumn_lake: { ...wide, en: 'October shows off.', ru: 'Октябрь хвастается.' },
  dunes_all_around: {
    scene: 'dunes',
    width: 1800,
    height: 600,
    en: 'Turn around slowly. Sand. Sand. Also sand.',
    ru: 'Медленно повернитесь. Песок. Песок. И вот ещё песок.',
  },
  up_to_the_treetops: {
    scene: 'sunlit_forest',
    width: 800,
    height: 2000,
    en: 'It did not fit, so I kept tilting the phone.',
    ru: 'Не влезало, пришлось вести телефон вверх.',
  },
}

/**
 * Takes the captions and the scene's name out of the entry; what remains (size, glow, gain) is the
 * shot. `scene` has to be written after the spread because it is now a full path: `coffee` gives
 * photos/coffee.webp, taken of photos/coffee.glsl at 1080 × 1080.
 */
export const photos = Object.entries(scenes).map(([name, { en, ru, scene = name, ...shot }]) => ({
  file: `photos/${name}.webp`,
  caption: { en, ru },
  shot: { ...shot, scene: `photos/${scene}.glsl` },
}))

/**
 * A clip's entry. It needs no size, since `clips` has one for it, but it must name its scene.
 */
interface Moving extends Partial<Shot> {
  /**
   * The whole path, with folder and ending, unlike the bare name in `Scene`: clips borrow scenes
   * from photos/ as well as from clips/, and the path is passed on as it stands.
   */
  scene: string
  /**
   * The length of one round. `half_a_minute_of_rain` has 5 seconds and 6 rounds, which make its 30
   * seconds.
   */
  seconds: number
  /** The scene's time at the beginning and at the end. From 0 to 1 is a full circle, where the scene has one. */
  time?: [from: number, to: number]
  /** How often that time is repeated. */
  rounds?: number
  /** Absent: the clip is silent. */
  sound?: Sound
  en: string
  ru: string
}

/**
 * The key names both the film and its poster. Some keys, such as `jellyfish` and `gold_silk`, are
 * also in the table of photos; they do not collide, because the results go to clips/ and photos/.
 * `campfire`, `northern_lights` and `snowfall` are also named by path in `talks`, which has to
 * follow when one of them is renamed.
 */
const moving: Record<string, Moving> = {
  waves: {
    scene: 'photos/evening_sea.glsl',
    uniforms: { view: [0.1, -0.1, 0.8] },
    seconds: 6,
    sound: { rush: { low: 120, high: 1400, swell: 2 }, chord: [110, 164.8, 220] },
    en: 'Five more minutes, said everybody.',
    ru: 'Ещё пять минут, сказали все.',
  },
  campfire: {
    scene: 'clips/campfire.glsl',
    uniforms: { view: [0, -0.28, 0.68] },
    seconds: 5,
    sound: { rush: { low: 60, high: 420, swell: 3 }, crackle: 22 },
    en: 'Sound on.',
    ru: 'Включите звук.',
  },
  jellyfish: {
    scene: 'photos/jellyfish.glsl',
    uniforms: { view: [0.05, 0.05, 0.82] },
    seconds: 6,
    sound: { chord: [82.4, 123.5, 185, 246.9] },
    en: 'They have been doing this for 500 million years.',
    ru: 'Они занимаются этим 500 миллионов лет.',
  },
  rain_on_the_window: {
    scene: 'clips/rain_on_the_window.glsl',
    seconds: 5,
    sound: { rush: { low: 900, high: 6500, swell: 1 }, crackle: 60 },
    en: 'Waiting for the taxi. No hurry at all.',
    ru: 'Жду такси. Совсем не спешу.',
  },
  northern_lights: {
    scene: 'photos/northern_lights.glsl',
    uniforms: { variant: 1, view: [0.1, 0.3, 0.85] },
    seconds: 6,
    sound: { rush: { low: 150, high: 600, swell: 1 }, chord: [98, 146.8, 220, 293.7] },
    en: 'We stopped talking for an hour.',
    ru: 'Мы молчали целый час.',
  },
  from_the_train: {
    scene: 'photos/misty_mountains.glsl',
    uniforms: { view: [0.1, -0.25, 0.72] },
    time: [0, 1.6],
    seconds: 5,
    sound: { rush: { low: 70, high: 500, swell: 5 }, wheels: true },
    en: 'Seat 14, left side.',
    ru: 'Место 14, слева.',
  },
  gold_silk: {
    scene: 'photos/gold_silk.glsl',
    uniforms: { variant: 2, view: [0, 0, 0.7] },
    seconds: 5,
    sound: { chord: [130.8, 196, 261.6, 329.6] },
    en: 'New loop for Friday. Too much gold?',
    ru: 'Новая заставка к пятнице. Не многовато золота?',
  },
  snowfall: {
    scene: 'photos/cabin_in_snow.glsl',
    uniforms: { view: [0.05, -0.2, 0.62] },
    seconds: 5,
    sound: { rush: { low: 200, high: 700, swell: 2 }, chord: [174.6, 261.6] },
    en: 'It has not stopped since Tuesday.',
    ru: 'Идёт со вторника.',
  },
  from_the_deck: {
    scene: 'photos/evening_sea.glsl',
    width: 960,
    height: 540,
    seconds: 5,
    sound: { rush: { low: 90, high: 1100, swell: 1 } },
    en: 'Wide, as the sea wants to be.',
    ru: 'Море не помещается по-другому.',
  },
  embers: {
    scene: 'clips/campfire.glsl',
    uniforms: { view: [0, -0.28, 0.5] },
    width: 640,
    height: 640,
    seconds: 4,
    en: 'No sound. There was none.',
    ru: 'Без звука. Его и не было.',
  },
  half_a_minute_of_rain: {
    scene: 'clips/rain_on_the_window.glsl',
    uniforms: { variant: 1, view: [0, 0, 0.8] },
    seconds: 5,
    rounds: 6,
    sound: { rush: { low: 700, high: 5200, swell: 4 }, crackle: 40 },
    en: 'Half a minute of doing nothing. Try it.',
    ru: 'Полминуты ничего не делать. Попробуйте.',
  },
}

/**
 * The type is written out because a plain [0, 1] would be inferred as number[], which is no pair.
 * All clips without a `time` share this one array, so nobody may change it in place.
 */
const whole: [number, number] = [0, 1]

/**
 * Separates what concerns the film (length, time, rounds, sound) from what concerns a single
 * picture, which stays in `shot`. The defaults come before the spread, so an entry's own size
 * wins: `embers` is 640 × 640, while `waves` gets 540 × 960. Two exposures replace the 12 or 5
 * that the darkroom would choose by itself. A missing sound stays undefined, which means a silent
 * clip.
 */
export const clips = Object.entries(moving).map(
  ([name, { en, ru, seconds, time = whole, rounds = 1, sound, ...shot }]) => ({
    file: `clips/${name}.mp4`,
    poster: `clips/${name}.webp`,
    caption: { en, ru },
    seconds,
    time,
    rounds,
    sound,
    shot: { width: 540, height: 960, exposures: 2, ...shot },
  }),
)

/** What somebody shows and says while others watch: a clip and a voice note, over and over. */
export const talks = [
  { name: 'by_the_fire', clip: 'clips/campfire.mp4', note: 'notes/long_story.m4a' },
  { name: 'under_the_lights', clip: 'clips/northern_lights.mp4', note: 'notes/in_passing.m4a' },
  { name: 'in_the_snow', clip: 'clips/snowfall.mp4', note: 'notes/long_story.m4a' },
].map(({ name, ...made }) => ({ file: `talks/${name}.webm`, film: `talks/${name}.mp4`, ...made }))
