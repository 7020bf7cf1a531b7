/*
 * Sets out sample rows as three gallery entries: list rows, switches and a choice. The list rows
 * are static, while `Choice`, `Check` and `Switch` keep their value in local state. They have to,
 * because the widgets they show draw only the value they are given and report a tap through
 * `onChanged`.
 */
import { Bell, ChevronRight, Globe, LogOut, ShieldCheck } from 'lucide-react'
import { useState } from 'react'
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import { Spinner } from '../button/button'
import { TopBar } from '../top_bar/top_bar'
import { SettingTitle } from './explanation'
import { ListRow } from './list_row'
import { RadioRows } from './radio_rows'
import { AppSwitchListTile } from './switch_row'

const explanation = 'Who can write to you first. People you already talk to are not affected.'
/**
 * Having a handler at all is what makes a `ListRow` a button and keeps a switch enabled, even if
 * it does nothing.
 */
const nothing = () => {}

/**
 * Starts at 'ru', so the second row is marked first. The state may be undefined because
 * `RadioRows` accepts that as no choice.
 */
function Choice() {
  const [chosen, choose] = useState<string | undefined>('ru')
  const options = [
    { value: 'system', title: 'Системный', subtitle: 'Русский' },
    { value: 'ru', title: 'Русский' },
    { value: 'en', title: 'English' },
  ]
  return <RadioRows label="Language" options={options} value={chosen} onChanged={choose} />
}

function Check() {
  const [isOn, turn] = useState(true)
  return <AppSwitchListTile look="check" title="Travel" value={isOn} onChanged={turn} />
}

/**
 * With an explanation as well, the info button stands before the switch in the block beside the
 * text.
 */
function Switch() {
  const [isOn, turn] = useState(true)
  return (
    <AppSwitchListTile
      icon={<ShieldCheck />}
      title="Private account"
      explanation={explanation}
      subtitle="Only followers see your posts"
      value={isOn}
      onChanged={turn}
    />
  )
}

/**
 * "Profile" has no handler, so its title is a plain span, while "Check for updates" has one and is
 * a disabled button. "Off" can be tapped but stays off, since nothing stores the new value.
 */
export default {
  rows: (
    <Phone height={520}>
      <ListRow icon={<Bell />} title="Notifications" trailing={<ChevronRight />} onClick={nothing} />
      <ListRow
        icon={<Globe />}
        title="Кто может писать вам сообщения первым"
        explanation={explanation}
        subtitle="Системный (Русский)"
        trailing={<ChevronRight />}
        onClick={nothing}
      />
      <ListRow icon={<Globe />} title="Profile" trailing={<Spinner size={24} stroke={2} />} />
      <ListRow icon={<Bell />} title="Check for updates" disabled onClick={nothing} />
      <ListRow
        icon={<LogOut color="var(--red)" />}
        title="Sign out"
        explanation={explanation}
        onClick={nothing}
      />
      <ListRow icon={<LogOut />} title="Leave" destructive onClick={nothing} />
    </Phone>
  ),
  switches: (
    <Phone height={420}>
      <Switch />
      <Check />
      <AppSwitchListTile title="Off" value={false} onChanged={nothing} />
      <AppSwitchListTile title="On, cannot be changed" value />
      <AppSwitchListTile title="Off, cannot be changed" value={false} />
    </Phone>
  ),
  choice: (
    <Phone height={300}>
      <TopBar title={<SettingTitle title="Language" explanation={explanation} />} />
      <Choice />
    </Phone>
  ),
} satisfies Gallery
