/*
 * Shows the member's own invitation above the paged list of people who joined with it. The screen
 * watches two providers, one for the invitation and one for the list, and draws only a waiting
 * page until the invitation has settled. MyInviteView then chooses between a spinner, an error
 * with a retry, an invitation that is still open and a notice that no places are left. Copying,
 * sharing and renewing start in Open, while the renewal itself comes down from the screen as a
 * prop, so MyInviteView can also be drawn with callbacks of another kind.
 */
import { PartyPopper, RefreshCw, Share2 } from 'lucide-react'
import { useState } from 'react'
import { BrandMark } from '@/app/widgets/brand/brand'
import { Button, Spinner } from '@/app/widgets/button/button'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { OneLineLabel } from '@/app/widgets/layout/one_line_label'
import { PagedView } from '@/app/widgets/paged/paged_view'
import { QrCode } from '@/app/widgets/qr/qr_code'
import { SectionTitle } from '@/app/widgets/rows/section_title'
import { ContentToCome, EmptyHint, ErrorRetry } from '@/app/widgets/states/states'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { useHandler, useUserActions } from '@/core/errors/react'
import { countedTexts } from '@/core/l10n/counted_texts'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { isSettled } from '@/core/values/settled'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { UserTile } from '@/features/people/presentation/user_tile'
import type { Loaded } from '@/platform/container/container'
import { useOperations, useWatch } from '@/platform/container/react'
import { copyText } from '@/platform/files/clipboard'
import { shareSheetProvider } from '@/platform/files/share'
import { formatInviteCode, type MyInvite, type OpenInvite } from '../domain/my_invite'
import styles from './invites_screen.module.css'
import { joinedProvider, myInviteProvider } from './my_invite'

const inviteTexts = texts({
  en: {
    joined: 'Joined',
    nobody: 'Nobody has joined with your invitation yet',
    code: 'Invitation QR code',
    // The Russian functions name no parameter types, because they take them from these English
    // ones. Both languages therefore need the same keys and arguments.
    places: (n: number, max: number) => `You can invite ${n} more of ${max}`,
    oneForAll: 'One QR code for all of them: scan it with the camera or open the link.',
    share: 'Share link',
    // The whole sentence goes to the share sheet or to the clipboard, not the bare link.
    shared: (url: string) => `Join me on Tavo: ${url}`,
    linkCopied: 'Link copied',
    codeCopied: 'Code copied',
    renew: 'Get a new QR',
    renewQuestion: {
      title: 'Get a new QR code?',
      message: 'The current QR code and link will stop working. People who already joined stay.',
      confirm: 'Get new',
    },
    renewed: 'Done: the old QR code no longer works',
    allJoined: (n: number) => `Joined through your invitations: ${n}`,
    noPlaces:
      'There are currently no invitation places available. You can invite again if an administrator increases your limit.',
  },
  ru: {
    joined: 'Присоединились',
    nobody: 'По вашему приглашению пока никто не присоединился',
    code: 'QR-код приглашения',
    places: (n, max) => `Можно пригласить ещё ${n} из ${max}`,
    oneForAll: 'Один QR-код на всех: его сканируют камерой или открывают по ссылке.',
    share: 'Поделиться ссылкой',
    shared: url => `Присоединяйся ко мне в Tavo: ${url}`,
    linkCopied: 'Ссылка скопирована',
    codeCopied: 'Код скопирован',
    renew: 'Новый QR-код',
    renewQuestion: {
      title: 'Сделать новый QR-код?',
      message: 'Нынешний QR-код и ссылка перестанут работать. Те, кто уже присоединился, останутся.',
      confirm: 'Сделать новый',
    },
    renewed: 'Готово: старый QR-код больше не работает',
    allJoined: n => `Присоединились по вашим приглашениям: ${n}`,
    noPlaces:
      'Сейчас новых мест для приглашённых нет. Если администратор увеличит лимит, вы сможете приглашать снова.',
  },
})

/** The member's invitation, and who came with it. */
export default function InvitesScreen() {
  const t = useTexts(inviteTexts)
  // The operations are for calling (renew, refresh), the watched states below are for drawing.
  const invite = useOperations(myInviteProvider)
  const joined = useOperations(joinedProvider)
  const shown = useWatch(myInviteProvider)
  const list = useWatch(joinedProvider)
  // This return stands after all the hooks, because React needs the same hooks in the same order
  // on each render.
  if (!isSettled(shown))
    return (
      <>
        <TopBar />
        <ContentToCome busy error={undefined} />
      </>
    )
  // The invitation is the header of the list, so both belong to one PagedView. Its refresh asks
  // for both again, since somebody new changes the count in the invitation as well as the list.
  // Promise.all rejects as soon as one of the two fails.
  return (
    <>
      <TopBar />
      <PagedView
        state={list}
        controller={joined}
        row={row}
        empty={<EmptyHint text={t.nobody} />}
        header={
          <>
            <MyInviteView invite={shown} retry={() => invite.refreshQuietly()} renew={() => invite.renew()} />
            <SectionTitle text={t.joined} />
          </>
        }
        onRefresh={() => Promise.all([invite.refresh(), joined.refresh()])}
      />
    </>
  )
}

/**
 * Outside the component, so that PagedView gets the same function on each render.
 */
const row = (user: UserSummary) => <UserTile user={user} />

interface MyInviteViewProps {
  invite: Loaded<MyInvite>
  retry: () => unknown
  /**
   * The promise has to last as long as the renewal, because the button's busy state and the
   * feedback wait for it.
   */
  renew: () => Promise<unknown>
}

export function MyInviteView({ invite: { value, error, busy }, retry, renew }: MyInviteViewProps) {
  // A value goes before an error: once there is one, a failed reload doesn't replace it here.
  // Without a value, the error shows only while nothing is running, so a retry that sets busy
  // brings the spinner back.
  if (!value)
    return (
      <div className={styles.waiting}>
        {error !== undefined && !busy ? (
          <ErrorRetry error={error} onRetry={retry} />
        ) : (
          <Spinner size={32} stroke={3} />
        )}
      </div>
    )
  return isOpen(value) ? <Open invite={value} renew={renew} /> : <AllJoined joined={value.joined} />
}

/**
 * Decides by the invitation alone and doesn't compare joined with max. As a type guard it lets
 * Open read the code and the link without checking for undefined.
 */
const isOpen = (invite: MyInvite): invite is OpenInvite => invite.invitation !== undefined

function Open({ invite, renew }: { invite: OpenInvite; renew: () => Promise<unknown> }) {
  const t = useTexts(inviteTexts)
  const counted = useTexts(countedTexts)
  const { showFeedback } = useUserActions()
  const { showConfirmDialog } = useDialogs()
  const sheet = useWatch(shareSheetProvider)
  // Without max, the heading counts by the invitation itself: maxUses 5 and uses 4 leave 1 place.
  // With max, it counts by the member's own limit: joined 26 of max 50 gives "24 more of 50", and
  // uses plays no part.
  const { joined, max, invitation } = invite
  const { code, url, uses, maxUses } = invitation

  // Copies the code as it came, not in the form that formatInviteCode gives it on the button. If
  // copying rejects, the feedback is skipped.
  const copyCode = useHandler(async () => {
    await copyText(code)
    void showFeedback(t.codeCopied)
  })
  const share = async () => {
    const text = t.shared(url)
    // Where the sheet takes the text, no feedback of our own follows. Otherwise the text is
    // copied, and the member has to be told so, as nothing else on the screen changes.
    if (sheet.takes()) return sheet.open({ text })
    await copyText(text)
    void showFeedback(t.linkCopied)
  }
  // A "no" in the dialog ends this quietly, without a request. If the renewal fails, the error
  // passes on to the caller and the line about the old code is not shown.
  const getNew = async () => {
    if (!(await showConfirmDialog(t.renewQuestion))) return
    await renew()
    void showFeedback(t.renewed)
  }
  return (
    <section className={styles.invite}>
      <div className={styles.card}>
        <div className={styles.code}>
          <QrCode text={url} label={t.code} />
          <span aria-hidden="true">
            <BrandMark size={34} />
          </span>
        </div>
        <button type="button" onClick={copyCode}>
          <OneLineLabel text={formatInviteCode(code)} />
        </button>
      </div>
      <h2>{max === undefined ? counted.placesLeft(maxUses - uses) : t.places(max - joined, max)}</h2>
      <p>{t.oneForAll}</p>
      <Button icon={<Share2 aria-hidden="true" />} onClick={share}>
        {t.share}
      </Button>
      <Renewal renew={getNew} />
    </section>
  )
}

/**
 * Keeps the button busy from the press to the end of renew. That includes the time in which the
 * question is open, since getNew asks it within the same promise.
 */
function Renewal({ renew }: { renew: () => Promise<void> }) {
  const t = useTexts(inviteTexts)
  const [isRunning, setIsRunning] = useState(false)
  const press = async () => {
    setIsRunning(true)
    try {
      await renew()
    } finally {
      // Runs after a refusal or an error too; otherwise the button would stay busy until the
      // screen is opened anew. The error itself still goes on to the button's handler.
      setIsRunning(false)
    }
  }
  return (
    <Button kind="outlined" icon={<RefreshCw aria-hidden="true" />} busy={isRunning} onClick={press}>
      {t.renew}
    </Button>
  )
}

/**
 * Stands in for the QR code when the value has no invitation, so there is nothing to share or
 * renew here.
 */
function AllJoined({ joined }: { joined: number }) {
  const t = useTexts(inviteTexts)
  return (
    <section className={styles.invite} data-full>
      <PartyPopper aria-hidden="true" />
      <h2>{t.allJoined(joined)}</h2>
      <p>{t.noPlaces}</p>
    </section>
  )
}
