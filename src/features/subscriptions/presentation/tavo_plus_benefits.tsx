/*
 * Draws the list of what Tavo+ includes, in the member's language. Titles and descriptions come
 * from the localized texts and the icons from a separate array, and only the position joins them.
 * The list and its heading are exported separately, so that whoever shows them can put the heading
 * into a frame of its own.
 */
import {
  BadgeCheck,
  BookmarkPlus,
  Clapperboard,
  EyeOff,
  Image,
  Images,
  type LucideIcon,
  MessageSquare,
  PartyPopper,
  Radio,
  Smile,
  UserRound,
} from 'lucide-react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import styles from './subscriptions.module.css'

/**
 * A pair read by position: the labels only document it, so swapping the two strings would still
 * compile and show the description in bold.
 */
type Benefit = readonly [title: string, description: string]

/** In the order of the icons. */
const benefitTexts = texts<{ title: string; benefits: readonly Benefit[] }>({
  en: {
    title: 'What’s included',
    benefits: [
      ['Private streams', 'Host private streams and watch them by invitation.'],
      ['Photos in direct messages', 'Share photos directly in your conversations.'],
      ['GIFs in chat', 'Send animated GIFs in direct messages.'],
      [
        'More reactions and stickers',
        'Use more reactions and stickers in direct messages, stories, and live chat.',
      ],
      ['Highlighted profile status', 'Your profile status stands out to visitors.'],
      [
        'Animated avatar frames',
        'Choose one of four shimmering frames. Other people can see it around your avatar on your profile, in stories, in chats, and in live streams.',
      ],
      [
        'Comment highlights',
        'Choose a shimmering frame for your comments on posts, reels, stories, and in live chat.',
      ],
      [
        'Incognito profile visits',
        'Browse profiles anonymously. Your visit is hidden from the profile owner.',
      ],
      ['Stand out in live streams', 'Choose how your entrance looks when you join a live stream.'],
      ['Pinned posts', 'Pin important posts to the top of your profile so visitors see them first.'],
      ['Custom profile background', 'Choose a background that fits your profile.'],
    ],
  },
  ru: {
    title: 'Возможности подписки',
    benefits: [
      ['Закрытые эфиры', 'Проводите закрытые эфиры и смотрите их по приглашению.'],
      ['Фото в личных сообщениях', 'Делитесь фотографиями прямо в переписке.'],
      ['GIF в переписке', 'Отправляйте GIF-анимации в личных сообщениях.'],
      [
        'Дополнительные реакции и стикеры',
        'Используйте больше реакций и стикеров в переписке, сторис и чате эфира.',
      ],
      ['Подсветка статуса', 'Статус в вашем профиле будет выделен для посетителей.'],
      [
        'Анимированные рамки аватара',
        'Выберите одну из четырёх рамок с переливами и мерцанием. Другие пользователи увидят её рядом с вашим аватаром в профиле, историях, сообщениях и эфирах.',
      ],
      [
        'Выделение комментариев',
        'Выберите цвет рамки с переливом для ваших комментариев к публикациям, рилсам, историям и в чате эфира.',
      ],
      ['Просмотр профилей инкогнито', 'Открывайте профили анонимно. Ваш визит скрыт от владельца профиля.'],
      ['Выделение в эфирах', 'Выбирайте, как будет выглядеть ваш вход в эфир.'],
      [
        'Закреплённые публикации',
        'Закрепляйте важные публикации вверху профиля, чтобы посетители видели их первыми.',
      ],
      ['Свой фон профиля', 'Настраивайте фон профиля под свой стиль.'],
    ],
  },
})

/**
 * Eleven icons for the eleven benefits of each language. A benefit that is added, removed or moved
 * needs the same change at the same place here and in both languages. Otherwise each later entry
 * gets its neighbour's icon: with a new first benefit and no new icon, the streams would show the
 * picture meant for photos.
 */
const icons: readonly LucideIcon[] = [
  Radio,
  Image,
  Clapperboard,
  Smile,
  BadgeCheck,
  UserRound,
  MessageSquare,
  EyeOff,
  PartyPopper,
  BookmarkPlus,
  Images,
]

/**
 * The title serves as the key of its row, so titles must differ within one language. The icons are
 * hidden from screen readers, as the text beside them already says everything.
 */
export function TavoPlusBenefits() {
  const { benefits } = useTexts(benefitTexts)
  return (
    <ul className={styles.benefits}>
      {benefits.map(([title, description], i) => {
        // The assertion holds only while there are at least as many icons as benefits. A twelfth
        // benefit without an icon would yield undefined, which React refuses to render as a
        // component.
        const Icon = icons[i]!
        return (
          <li key={title}>
            <Icon aria-hidden="true" />
            <div>
              <strong>{title}</strong>
              <p>{description}</p>
            </div>
          </li>
        )
      })}
    </ul>
  )
}

/**
 * Reads the texts through a hook, so it has to be called during rendering and under the same
 * conditions each time.
 */
export const useBenefitsTitle = () => useTexts(benefitTexts).title
