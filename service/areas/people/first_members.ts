/*
 * Produces the members with whom a world begins: a cast with full profiles, read from a text
 * table, and a crowd of ten thousand with little more than a name. The cast is drawn afresh from
 * the Chance that the caller passes in, while the crowd is drawn from one of its own when the
 * module loads. Both yield plain records, which become members only when they are added to a
 * world. Since all draws come from a sequence, their order is part of the result.
 */
import { Chance } from '../../kit/random'
import { cityNamed } from '../cities/cities'
import { arrivalEffects, colours, type Member, type NewMember } from './members'
import { permissionsOf } from './roles'

/**
 * Who is there from the start: name, username, woman or man, city, bio, and marks: v verified, p private,
 * + Tavo+, h hides their activity, i incognito, m moderator, a admin.
 */
const table = `
Мира Левина | mira | w | Moscow | Снимаю город на рассвете. Кофе без сахара. | vp+
Tom Hale | tom.hale | m | London | Sound, light and long trains | m
Вера Соколова | vera.sokolova | w | Saint Petersburg | Театральный художник | v+
Даниил Ким | daniil.kim | m | Almaty | Горы по выходным, код по будням |
Léa Fontaine | lea.fontaine | w | Paris | Ceramics, mostly crooked | p
Артём Белов | artem.belov | m | Yekaterinburg | Велосипед — это не хобби, это транспорт |
Sofia Marques | sofia.marques | w | Lisbon | Surf photographer | v
Нино Гелашвили | nino | w | Tbilisi | ნინო. Вино, хинкали и старые фасады | +
Oliver Grant | oliver_grant | m | Edinburgh | Writing a very long book |
Полина Ветрова | polina.v | w | Kazan | Ветеринар. Да, мне можно прислать фото кота | h
Марк Ливадин | mark.livadin | m | Sochi | Шеф маленькой кухни у моря | v+
Yuki Tanaka | yuki.tanaka | w | Kyoto | Gardens, tea, trains | p
Ева Чернова | eva.chernova | w | Moscow | Пою. Иногда в лифте | v+
Jonas Weber | jonas.weber | m | Berlin | Modular synths and houseplants |
Тимур Ахметов | timur.a | m | Ufa | Бегаю марафоны, потом долго лежу | p
Amara Okafor | amara.okafor | w | Lagos | Fashion, colour, noise | v+
Лев Громов | lev.gromov | m | Vladivostok | Океан начинается за углом |
Ana Petrović | ana.petrovic | w | Belgrade | Архитектура, фрески, кафана |
Ксения Орлова | ksenia.orlova | w | Novosibirsk | Физик, пеку хлеб | h
Liam O’Connor | liam.oconnor | m | Dublin | Tunes on Thursdays |
Софико Абашидзе | sofiko | w | Batumi | Танцую, пока играет музыка | p+
Mateo Ruiz | mateo.ruiz | m | Barcelona | Street basketball | 
Алина Рудь | alina.rud | w | Minsk | Иллюстратор детских книг | v
Elif Demir | elif.demir | w | Istanbul | Ferries are my office |
Глеб Пахомов | gleb.pakhomov | m | Perm | Звукорежиссёр. Тишина тоже звук |
Maya Cohen | maya.cohen | w | Tel Aviv | Beach volley, bad puns | +
Роман Дьячков | roman.d | m | Voronezh | Реставрирую радиоприёмники |
Ingrid Solberg | ingrid.solberg | w | Bergen | Rain collector | p
Зара Мамедова | zara.mamedova | w | Baku | Джаз и гранаты | v+
Noah Fischer | noah.fischer | m | Vienna | Chess in the park |
Дарья Лисицына | dasha.lis | w | Kaliningrad | Ищу янтарь, нахожу ракушки |
Arjun Mehta | arjun.mehta | m | Mumbai | Cricket, always cricket |
Фёдор Зимин | fedor.zimin | m | Tomsk | Деревянные дома Сибири | 
Chloé Martin | chloe.martin | w | Lyon | Pâtissière | v
Айгерим Садыкова | aigerim | w | Astana | Степь широкая | h
Hugo Lindqvist | hugo.lindqvist | m | Stockholm | Sauna, then sea |
Варвара Ильина | varya.ilina | w | Yaroslavl | Играю на виолончели | p
Kenji Mori | kenji.mori | m | Osaka | Ramen researcher | +
Степан Лавров | stepan.lavrov | m | Nizhny Novgorod | Две реки и один мост |
Isabella Romano | isabella.romano | w | Rome | Vespa repair, gently | v
Лиана Саакян | liana.saakyan | w | Yerevan | Ковры, абрикосы, Арарат |
Ethan Brooks | ethan.brooks | m | New York | Late shows and later pizza |
Юлия Кравец | yulia.kravets | w | Krasnodar | Сад, розы, варенье |
Marta Nowak | marta.nowak | w | Kraków | Posters and pierogi |
Игнат Суриков | ignat.surikov | m | Irkutsk | Лёд Байкала поёт | v+
Lucía Vargas | lucia.vargas | w | Buenos Aires | Tango, but slower |
Денис Хан | denis.khan | m | Tashkent | Плов — это разговор |
Freya Jensen | freya.jensen | w | Copenhagen | Bikes and bread | p
Злата Миронова | zlata.mironova | w | Samara | Рисую на песке |
Carlos Mendes | carlos.mendes | m | São Paulo | Concrete lover |
Виктор Ярцев | viktor.yartsev | m | Moscow | Правила нужны, чтобы всем было спокойно | a
Hana Novák | hana.novak | w | Prague | Puppets | 
Руслан Тагиров | ruslan.tagirov | m | Kazan | Хоккей по утрам |
Emily Carter | emily.carter | w | Cambridge | Rowing badly since 2019 |
Николь Берг | nicole.berg | w | Riga | Море, дюны, ветер | +
Александра Константинопольская-Заречная | alexandra.konstantinopolskaya | w | Saint Petersburg | Да, фамилия не помещается в паспорт | v
`

/** Behind the profiles of those who have Tavo+. */
const backgrounds = ['STATUS_GOLD', 'MIDNIGHT_CITY', 'STATUS_AMETHYST', 'ALPINE_LAKE', 'STATUS_BURGUNDY']

/**
 * The first names are kept under the same letters as in the table above, and the last names are
 * shared by both. Twelve first names for each letter and fourteen last names give 336
 * combinations, so many in the crowd have the same display name and only the username and id tell
 * them apart.
 */
const crowdNames = {
  first: {
    w: [
      'Анна',
      'Мария',
      'Ольга',
      'Emma',
      'Camila',
      'Наталья',
      'Julia',
      'Ирина',
      'Sara',
      'Елена',
      'Nora',
      'Alice',
    ],
    m: [
      'Иван',
      'Lucas',
      'Сергей',
      'Omar',
      'Павел',
      'Felix',
      'Андрей',
      'Daniel',
      'Кирилл',
      'Victor',
      'Max',
      'Олег',
    ],
  },
  last: [
    'К.',
    'Stone',
    'М.',
    'Rivera',
    'Ли',
    'Park',
    'Б.',
    'Novak',
    'Р.',
    'Wolf',
    'Т.',
    'Silva',
    'Чен',
    'Adams',
  ],
}

/** The first one joined then, and another one each week. */
const foundedAt = Date.parse('2024-01-01')
/**
 * In milliseconds, like the parsed date to which it is added.
 */
const week = 7 * 24 * 3600 * 1000

/** Each of these can sign in with their username at this domain. */
const emailDomain = 'tavo.test'

/**
 * Rows keep their order, and the caller takes the first one as the host. Each row draws its id,
 * then the year, month and day of birth, so a row put in the middle, or a draw moved within the
 * record, changes what all later rows get. New rows disturb the others least at the end. Some
 * usernames are also looked up by the code that sets up the first relations, and renaming those
 * here breaks it.
 */
export function firstMembers(chance: Chance): (NewMember & Pick<Member, 'gender'>)[] {
  return table
    .trim()
    .split('\n')
    .map((line, index) => {
      // A row without marks still needs its last bar: it makes the sixth part an empty string,
      // where a missing one would be undefined and fail in `has`. For the same reason a bio can't
      // contain a bar.
      const [displayName, username, sex, city, bio, marks] = line.split('|').map(each => each.trim())
      // Marks are found wherever they stand, so their order is free: vp+ means verified, private
      // and with Tavo+.
      const has = (mark: string) => marks!.includes(mark)
      // Admin is asked for first, so a row with both marks becomes an admin.
      const role = has('a') ? 'ADMIN' : has('m') ? 'MODERATOR' : 'USER'
      // Months have one digit after the 0 and days one digit after the 1, so the date needs no
      // padding, and days from 10 to 19 exist in every month. The decorations go round by row
      // number, not by the count of Tavo+ members: the third row, with index 2, gets MOON,
      // MOON_RING and STATUS_AMETHYST. The divisors 4 and 5 are the lengths of those lists and
      // have to change with them.
      return {
        id: chance.uuid(),
        email: `${username}@${emailDomain}`,
        displayName: displayName!,
        username: username!,
        gender: sex === 'w' ? 'FEMALE' : 'MALE',
        birthDate: `${1980 + chance.below(27)}-0${1 + chance.below(9)}-1${chance.below(10)}`,
        cityId: cityNamed(city!) ?? null,
        bio: bio!,
        isVerified: has('v'),
        isPrivate: has('p'),
        showActivity: !has('h'),
        profileIncognito: has('i'),
        hasTavoPlus: has('+'),
        ...(has('+') && {
          avatarFrame: colours[index % 4]!,
          commentHighlight: colours[index % 4]!,
          liveArrivalEffect: arrivalEffects[index % 4]!,
          profileBackground: backgrounds[index % 5]!,
        }),
        coins: has('+') ? 1200 : 150,
        role,
        permissions: permissionsOf[role],
        joinedAt: foundedAt + index * week,
      }
    })
}

/**
 * A sequence apart from the one given to `firstMembers`, so that drawing the crowd doesn't shift
 * what the cast gets.
 */
const crowdChance = new Chance('crowd')
/**
 * The crowd joins an hour apart rather than a week: ten thousand hours are about 417 days, while
 * as many weeks would run far into the future.
 */
const hour = 3600 * 1000

/** Many more, of whom nothing but a name is known. Drawn once: each journey begins with a new world. */
export const crowd: readonly NewMember[] = Array.from({ length: 10_000 }, (_, index) => {
  // Four draws for each guest, in this order: sex, first name, last name, id. The sex has to come
  // first because it chooses the list of first names.
  const sex = crowdChance.pick(['w', 'm'] as const)
  const displayName = `${crowdChance.pick(crowdNames.first[sex])} ${crowdChance.pick(crowdNames.last)}`
  // The number makes the username unique, and with it the email: guest_1 to guest_10000.
  const username = `guest_${index + 1}`
  const gender = sex === 'w' ? 'FEMALE' : 'MALE'
  const id = crowdChance.uuid()
  const joinedAt = foundedAt + index * hour
  // What is not given here gets the defaults of a new member. These records are shared by all
  // worlds, which is fine as long as a world copies them into members of its own, as `Members.add`
  // does.
  return { id, email: `${username}@${emailDomain}`, displayName, username, gender, joinedAt }
})
