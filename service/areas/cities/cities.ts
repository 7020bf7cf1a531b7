/*
 * Serves a fixed list of cities: a search with pages, one suggestion, and a single city by id. The
 * table is parsed once, when the module loads, into cities with names in both languages, and their
 * searchable forms are kept beside them. Requests only read these lists; view turns a city into
 * the answer in the asker's language. Other code can find a city by id, or an id by English name.
 */
import type { FastifyInstance } from 'fastify'
import { type Language, languageOf } from '../../kit/conventions'
import { pageFrom } from '../../kit/paging'
import { plain } from '../../kit/plain'
import { Refusal } from '../../kit/refusal'

// One line for each country, its cities about by size: English/Russian, and the region where it helps.
const table = `
RU Moscow/Москва; Saint Petersburg/Санкт-Петербург; Novosibirsk/Новосибирск; Yekaterinburg/Екатеринбург; Kazan/Казань @ Tatarstan/Татарстан; Nizhny Novgorod/Нижний Новгород; Chelyabinsk/Челябинск; Krasnoyarsk/Красноярск; Samara/Самара; Ufa/Уфа @ Bashkortostan/Башкортостан; Rostov-on-Don/Ростов-на-Дону; Omsk/Омск; Krasnodar/Краснодар; Voronezh/Воронеж; Perm/Пермь; Volgograd/Волгоград; Saratov/Саратов; Tyumen/Тюмень; Tolyatti/Тольятти @ Samara Oblast/Самарская область; Izhevsk/Ижевск; Barnaul/Барнаул; Irkutsk/Иркутск; Khabarovsk/Хабаровск; Yaroslavl/Ярославль; Vladivostok/Владивосток; Makhachkala/Махачкала; Tomsk/Томск; Orenburg/Оренбург; Kemerovo/Кемерово; Ryazan/Рязань; Astrakhan/Астрахань; Kaliningrad/Калининград; Tula/Тула; Kirov/Киров @ Kirov Oblast/Кировская область; Sochi/Сочи @ Krasnodar Krai/Краснодарский край; Ulyanovsk/Ульяновск; Penza/Пенза; Tver/Тверь; Kirov/Киров @ Kaluga Oblast/Калужская область; Pskov/Псков; Veliky Novgorod/Великий Новгород; Suzdal/Суздаль @ Vladimir Oblast/Владимирская область
KZ Almaty/Алматы; Astana/Астана; Shymkent/Шымкент; Karaganda/Караганда; Aktobe/Актобе
BY Minsk/Минск; Gomel/Гомель; Grodno/Гродно; Brest/Брест; Vitebsk/Витебск
UA Kyiv/Киев; Kharkiv/Харьков; Odesa/Одесса; Dnipro/Днепр; Lviv/Львов
UZ Tashkent/Ташкент; Samarkand/Самарканд; Bukhara/Бухара
GE Tbilisi/Тбилиси; Batumi/Батуми; Kutaisi/Кутаиси
AM Yerevan/Ереван; Gyumri/Гюмри
AZ Baku/Баку; Ganja/Гянджа
KG Bishkek/Бишкек; Osh/Ош
TJ Dushanbe/Душанбе
MD Chișinău/Кишинёв
EE Tallinn/Таллин; Tartu/Тарту
LV Riga/Рига; Daugavpils/Даугавпилс
LT Vilnius/Вильнюс; Kaunas/Каунас
DE Berlin/Берлин; Hamburg/Гамбург; Munich/Мюнхен; Cologne/Кёльн; Frankfurt am Main/Франкфурт-на-Майне; Stuttgart/Штутгарт; Leipzig/Лейпциг; Dresden/Дрезден
FR Paris/Париж; Marseille/Марсель; Lyon/Лион; Toulouse/Тулуза; Nice/Ницца; Strasbourg/Страсбург
GB London/Лондон; Birmingham/Бирмингем; Manchester/Манчестер; Glasgow/Глазго; Liverpool/Ливерпуль; Edinburgh/Эдинбург; Cambridge/Кембридж
IE Dublin/Дублин; Cork/Корк
ES Madrid/Мадрид; Barcelona/Барселона; Valencia/Валенсия; Seville/Севилья; Málaga/Малага; Bilbao/Бильбао
PT Lisbon/Лиссабон; Porto/Порту
IT Rome/Рим; Milan/Милан; Naples/Неаполь; Turin/Турин; Palermo/Палермо; Bologna/Болонья; Florence/Флоренция; Venice/Венеция
NL Amsterdam/Амстердам; Rotterdam/Роттердам; Utrecht/Утрехт
BE Brussels/Брюссель; Antwerp/Антверпен
AT Vienna/Вена; Graz/Грац; Salzburg/Зальцбург
CH Zurich/Цюрих; Geneva/Женева; Basel/Базель
CZ Prague/Прага; Brno/Брно
PL Warsaw/Варшава; Kraków/Краков; Wrocław/Вроцлав; Gdańsk/Гданьск
HU Budapest/Будапешт
RO Bucharest/Бухарест; Cluj-Napoca/Клуж-Напока
BG Sofia/София; Plovdiv/Пловдив; Varna/Варна
RS Belgrade/Белград; Novi Sad/Нови-Сад
ME Podgorica/Подгорица; Budva/Будва
HR Zagreb/Загреб; Split/Сплит
SI Ljubljana/Любляна
GR Athens/Афины; Thessaloniki/Салоники
CY Nicosia/Никосия; Limassol/Лимасол
TR Istanbul/Стамбул; Ankara/Анкара; Izmir/Измир; Antalya/Анталья
SE Stockholm/Стокгольм; Gothenburg/Гётеборг; Malmö/Мальмё
NO Oslo/Осло; Bergen/Берген
DK Copenhagen/Копенгаген; Aarhus/Орхус
FI Helsinki/Хельсинки; Tampere/Тампере
IS Reykjavík/Рейкьявик
IL Tel Aviv/Тель-Авив; Jerusalem/Иерусалим; Haifa/Хайфа
AE Dubai/Дубай; Abu Dhabi/Абу-Даби
EG Cairo/Каир; Alexandria/Александрия
MA Casablanca/Касабланка; Marrakesh/Марракеш
ZA Johannesburg/Йоханнесбург; Cape Town/Кейптаун
KE Nairobi/Найроби
NG Lagos/Лагос
IN Mumbai/Мумбаи; Delhi/Дели; Bengaluru/Бангалор; Kolkata/Калькутта
TH Bangkok/Бангкок; Chiang Mai/Чиангмай; Phuket/Пхукет
VN Ho Chi Minh City/Хошимин; Hanoi/Ханой; Da Nang/Дананг
ID Jakarta/Джакарта; Denpasar/Денпасар @ Bali/Бали
SG Singapore/Сингапур
CN Shanghai/Шанхай; Beijing/Пекин; Guangzhou/Гуанчжоу; Shenzhen/Шэньчжэнь
JP Tokyo/Токио; Osaka/Осака; Kyoto/Киото; Sapporo/Саппоро
KR Seoul/Сеул; Busan/Пусан
MN Ulaanbaatar/Улан-Батор
AU Sydney/Сидней; Melbourne/Мельбурн; Brisbane/Брисбен; Perth/Перт
NZ Auckland/Окленд; Wellington/Веллингтон
US New York/Нью-Йорк; Los Angeles/Лос-Анджелес; Chicago/Чикаго; Houston/Хьюстон; San Francisco/Сан-Франциско; Boston/Бостон; Seattle/Сиэтл; Miami/Майами; Portland/Портленд @ Oregon/Орегон; Portland/Портленд @ Maine/Мэн
CA Toronto/Торонто; Montreal/Монреаль; Vancouver/Ванкувер
MX Mexico City/Мехико; Guadalajara/Гвадалахара
BR São Paulo/Сан-Паулу; Rio de Janeiro/Рио-де-Жанейро
AR Buenos Aires/Буэнос-Айрес; Córdoba/Кордова
CL Santiago/Сантьяго
PE Lima/Лима
CO Bogotá/Богота; Medellín/Медельин
`

type Names = Record<Language, string>

/**
 * Without a region the key is missing, and view leaves it out of the answer too.
 */
interface City {
  id: number
  name: Names
  region?: Names
  countryCode: string
}

/**
 * Splits a pair such as Kazan/Казань into English and Russian. The trimming matters, because
 * cutting at semicolons and at signs leaves spaces around the names. A pair without a slash would
 * leave the Russian name undefined, whatever the type says.
 */
function names(pair: string): Names {
  const [en, ru] = pair.split('/').map(each => each.trim())
  return { en: en!, ru: ru! }
}

/**
 * The first two letters of a line are the country, and from the fourth on come the cities. The
 * piece Kazan/Казань @ Tatarstan/Татарстан gives a name and a region. Ids are counted over the
 * whole table from 101: Moscow is 101, Saint Petersburg 102, and Almaty, first on the second line,
 * 143. A city put in the middle therefore moves the ids of those after it, and an id kept
 * elsewhere would then mean another city. The outer trim drops the blank first and last lines,
 * which would become cities without names.
 */
const cities: City[] = table
  .trim()
  .split('\n')
  .flatMap(line =>
    line
      .slice(3)
      .split(';')
      .map(each => [line.slice(0, 2), ...each.split('@')] as const),
  )
  .map(([countryCode, name, region], index) => ({
    id: 101 + index,
    name: names(name!),
    countryCode,
    ...(region && { region: names(region) }),
  }))

/**
 * Country names come from Intl by their code, so the table needs no names for them. The keys must
 * be those of Language, by which view chooses.
 */
const countries = {
  en: new Intl.DisplayNames('en', { type: 'region' }),
  ru: new Intl.DisplayNames('ru', { type: 'region' }),
}

/**
 * Both names of each city, passed through plain as the query is, so that the two sides compare
 * alike and a city is found in either language. The key is the city object itself, so a lookup
 * needs the very objects of the list.
 */
const searched = new Map(cities.map(each => [each, [each.name.en, each.name.ru].map(plain)]))

/**
 * Null, undefined and NaN equal no id, so they find nothing.
 */
export function findCity(id: number | null | undefined) {
  return cities.find(each => each.id === id)
}

/**
 * Wants the exact English name. Where two cities share one, the first in the table wins: Kirov
 * gives 134, in Kirov Oblast, and not 139.
 */
export function cityNamed(name: string) {
  return cities.find(each => each.name.en === name)?.id
}

function view({ id, name, region, countryCode }: City, language: Language) {
  const country = countries[language].of(countryCode)
  return { id, name: name[language], country, countryCode, ...(region && { region: region[language] }) }
}

export function cityRoutes(v1: FastifyInstance) {
  const config = { open: true }

  v1.get<{ Querystring: { q?: string; cursor?: string } }>('/cities', { config }, async request => {
    // With nothing to look for, the empty string starts each name, so the whole table comes in its
    // own order.
    const wanted = plain(request.query.q ?? '').trim()
    const found = cities.filter(each => searched.get(each)!.some(name => name.includes(wanted)))
    // Cities with a name that starts with the wanted text go before those that only contain it,
    // and each group keeps the order of the table. For Nov, Novi Sad comes before Nizhny Novgorod,
    // though it stands far below it in the table. A match in one of the two languages is enough.
    const [first, rest] = [true, false].map(isFirst =>
      found.filter(each => searched.get(each)!.some(name => name.startsWith(wanted)) === isFirst),
    )
    // Cut into pages after the groups are joined, so that the pages run through one order. Only
    // the cities of this page are then translated.
    const page = pageFrom([...first!, ...rest!], request.query.cursor)
    return { ...page, items: page.items.map(each => view(each, languageOf(request))) }
  })

  // Everybody asks from this machine, and this machine stands in Moscow.
  v1.get('/cities/suggestion', { config }, async request => ({ city: view(cities[0]!, languageOf(request)) }))

  // A request for the suggestion does not end up here: Fastify prefers a fixed path to one with a
  // parameter, whatever their order.
  v1.get<{ Params: { id: string } }>('/cities/:id', { config }, async request => {
    // Text that is no number becomes NaN, matches no city and is answered with 404.
    const city = findCity(Number(request.params.id))
    if (!city) throw new Refusal(404, 'not_found')
    return view(city, languageOf(request))
  })
}
