/*
 * Shows the accounts a person can go on as: the signed-in one, the ones saved on the phone, and
 * two ways to reach another. AccountSheet gathers the session, the label and the saved accounts
 * from the container and hands them to AccountSheetView, which works from its props alone. The
 * view switches nothing itself: a tap on a row reports an AccountChoice through choose, and the
 * caller acts on it.
 */
import { Check, UserRound, UserRoundPlus } from 'lucide-react'
import { UserAvatar } from '@/app/widgets/avatar/user_avatar'
import { Spinner } from '@/app/widgets/button/button'
import { AppSheetHeader } from '@/app/widgets/dialogs/sheet_page'
import { ListRow } from '@/app/widgets/rows/list_row'
import { ErrorRetry } from '@/app/widgets/states/states'
import type { AccountLabel, SavedAccount } from '@/core/auth/login'
import { meProvider } from '@/core/auth/me'
import { sessionGenerationProvider, sessionUserIdProvider } from '@/core/auth/session'
import { tokenStorageProvider } from '@/core/auth/token_storage'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { readOnce } from '@/core/values/read_once'
import { faceOf } from '@/features/people/domain/user_summary'
import { controllerProvider, type Loaded } from '@/platform/container/container'
import { useScope, useWatch } from '@/platform/container/react'
import { emailLocation, inviteCodeLocation } from '../auth_locations'
import { accountLabelFromMe } from '../domain/account_label'
import styles from './account_sheet.module.css'

const sheetTexts = texts({
  en: {
    accounts: 'Accounts',
    current: 'Current account',
    saved: 'Saved account',
    signIn: 'Sign in to another account',
    create: 'Create an account',
  },
  ru: {
    accounts: 'Аккаунты',
    current: 'Текущий аккаунт',
    saved: 'Сохранённый аккаунт',
    signIn: 'Войти в другой аккаунт',
    create: 'Создать аккаунт',
  },
})

/** An account of this phone, or the way to another one. */
export type AccountChoice =
  | { readonly userId: string; readonly location?: never }
  | { readonly userId?: never; readonly location: string }

/**
 * The choice carries either a userId or a location. The never fields stop a caller from passing
 * both, so checking one of them is enough to tell the cases apart.
 */
type Choose = (choice: AccountChoice) => void

/** The accounts kept on this phone, without the one that is signed in. */
const savedAccountsProvider = controllerProvider('savedAccounts', ref => {
  // The value of the generation is not used. Watching it ties the list to the session, so that the
  // accounts are read again once the session has changed.
  ref.watch(sessionGenerationProvider)
  const storage = ref.watch(tokenStorageProvider)
  return readOnce(ref, () => storage.readSavedAccounts())
})

export function AccountSheet({ choose }: { choose: Choose }) {
  // The scope is needed for the retry: invalidating the provider drops the failed read, and the
  // accounts are read from the storage again.
  const scope = useScope()
  const userId = useWatch(sessionUserIdProvider)
  const me = useWatch(meProvider).value
  // Without a user id, current is undefined, and the view then leaves out the signed-in row
  // together with the two rows for another account.
  return (
    <AccountSheetView
      current={userId === undefined ? undefined : { userId, label: accountLabelFromMe(me, userId) }}
      saved={useWatch(savedAccountsProvider)}
      retry={() => scope.invalidate(savedAccountsProvider)}
      choose={choose}
    />
  )
}

/**
 * Everything the sheet shows comes in here, so it can be drawn in any state without a session or a
 * storage.
 */
interface AccountSheetViewProps {
  /** Absent while nobody is signed in. */
  current: { readonly userId: string; readonly label: AccountLabel | undefined } | undefined
  /**
   * The accounts, the running read and its error in one. The view looks at the value first, then
   * at busy, and at the error last.
   */
  saved: Loaded<readonly SavedAccount[]>
  retry: () => void
  choose: Choose
}

export function AccountSheetView({ current, saved, retry, choose }: AccountSheetViewProps) {
  const t = useTexts(sheetTexts)
  // A list that was read stays on show even while busy or after an error, since the spinner and
  // the retry both need a missing value. An empty list counts as read: [] is truthy, so neither of
  // them appears. The current row has no onClick and cannot be chosen. Without a label its title
  // is already "Current account", and the subtitle is left out so as not to say it twice.
  return (
    <div className={styles.sheet}>
      <AppSheetHeader title={t.accounts} />
      <div className={styles.accounts}>
        {current && (
          <ListRow
            icon={<AccountAvatar label={current.label} currentId={current.userId} />}
            title={current.label?.name ?? t.current}
            subtitle={current.label && t.current}
            trailing={<Check color="var(--accent)" aria-hidden="true" />}
          />
        )}
        {saved.value?.map(({ userId, label }) => (
          <ListRow
            key={userId}
            icon={<AccountAvatar label={label} />}
            title={label?.name || t.saved}
            onClick={() => choose({ userId })}
          />
        ))}
        {!saved.value && saved.busy && (
          <div className={styles.waiting}>
            <Spinner size={24} stroke={2} />
          </div>
        )}
        {!saved.value && !saved.busy && <ErrorRetry error={saved.error} onRetry={retry} />}
        {current && (
          <div className={styles.more}>
            <ListRow
              icon={<UserRound aria-hidden="true" />}
              title={t.signIn}
              onClick={() => choose({ location: emailLocation() })}
            />
            <ListRow
              icon={<UserRoundPlus color="var(--accent)" aria-hidden="true" />}
              title={t.create}
              onClick={() => choose({ location: inviteCodeLocation() })}
            />
          </div>
        )}
      </div>
    </div>
  )
}

interface AccountAvatarProps {
  label: AccountLabel | undefined
  /** Only the account that is signed in can ask where its photo is by now. Of the others, the phone shows its copy. */
  currentId?: string
}

function AccountAvatar({ label, currentId }: AccountAvatarProps) {
  // An account can be kept without a label. There is no name or photo to draw then, so a plain
  // figure stands in its place.
  if (!label)
    return (
      <span className={styles.unknown}>
        <UserRound size={20} aria-hidden="true" />
      </span>
    )
  const { name, avatarUrl: url } = label
  // Three cases: no url gives no avatar, a url without currentId is used as it is, and a url with
  // currentId goes through faceOf together with that id. For a saved account with the url 'x' the
  // avatar is { url: 'x' }.
  const avatar = url === undefined ? undefined : currentId === undefined ? { url } : faceOf(currentId, url)
  return <UserAvatar user={{ displayName: name, avatar }} size={38} />
}
