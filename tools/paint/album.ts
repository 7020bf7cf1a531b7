import type { Photo } from '../../service/content/kinds'
import type { Shot } from './studio'

const upright = { width: 1080, height: 1350 }
const tall = { width: 1080, height: 1440 }
const square = { width: 1080, height: 1080 }
const wide = { width: 1080, height: 720 }
const flat = { width: 1080, height: 608 }

interface Scene extends Partial<Shot> {
  width: number
  height: number
  en: string
  ru: string
}

/** By the name of its scene in photos/. */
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
  city_bokeh: { ...upright, en: 'The city after rain.', ru: 'Город после дождя.' },
  white_stairs: {
    ...tall,
    en: 'Every staircase here ends in blue.',
    ru: 'Здесь каждая лестница ведёт в синеву.',
  },
  sushi: {
    ...wide,
    en: 'Somebody said sushi. The rest is a blur.',
    ru: 'Кто-то сказал «суши». Дальше не помню.',
  },
  starry_lake: { ...upright, en: 'No signal. Perfect reception.', ru: 'Связи нет. Зато как видно!' },
  gold_silk: { ...square, en: 'Texture study no. 4.', ru: 'Этюд о фактуре № 4.' },
  balloons: { ...upright, en: 'Good morning from 300 metres.', ru: 'Доброе утро с высоты 300 метров.' },
  cacti: { ...square, en: 'My roommates. Low maintenance.', ru: 'Мои соседи. Неприхотливые.' },
  skyline: { ...wide, en: 'Blue hour, ten minutes long.', ru: 'Синий час длиной в десять минут.' },
  doughnuts: { ...square, en: 'One for each of us. Maybe.', ru: 'Каждому по одному. Наверное.' },
  arches: { ...tall, en: 'Walking from light to light.', ru: 'От света к свету.' },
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
  jellyfish: { ...tall, en: 'Ghosts in a good mood.', ru: 'Привидения в хорошем настроении.' },
  fried_egg: { ...square, en: 'Sunday, in one pan.', ru: 'Воскресенье в одной сковороде.' },
  cabin_in_snow: {
    ...upright,
    en: 'Whoever arrives last brings the wood.',
    ru: 'Кто приедет последним, несёт дрова.',
  },
  light_trails: {
    ...upright,
    en: 'Sixty seconds of everybody going home.',
    ru: 'Шестьдесят секунд: все едут домой.',
  },
  golden_beads: { ...square, en: 'Playing with light again.', ru: 'Снова играю со светом.' },
  jungle_leaves: { ...upright, en: 'The greenhouse is my new office.', ru: 'Оранжерея — мой новый кабинет.' },
  sailing_boat: {
    ...upright,
    en: 'Night watch. Nobody else awake.',
    ru: 'Ночная вахта. Больше никто не спит.',
  },
  sunlit_forest: { ...tall, en: 'Forest, 7 in the morning.', ru: 'Лес, семь утра.' },
  fireworks: { ...upright, en: 'Happy everything, everyone!', ru: 'Всех со всем!' },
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
    en: 'Rain outside, chapter nine inside.',
    ru: 'За окном дождь, на столе девятая глава.',
  },
  spiral_stairs: { ...tall, en: 'Do not drop your phone here.', ru: 'Главное — не уронить здесь телефон.' },
  autumn_lake: { ...wide, en: 'October shows off.', ru: 'Октябрь хвастается.' },
}

export const photos = Object.entries(scenes).map(([name, { en, ru, ...shot }]) => ({
  file: `photos/${name}.webp`,
  caption: { en, ru },
  shot: { exposures: 8, ...shot, scene: `photos/${name}.glsl` },
}))
