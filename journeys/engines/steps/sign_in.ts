import type { Visit } from '../visit'

export async function signIn({ hand, page, service, controls }: Visit) {
  // The app puts another page below this one before anybody has touched it: Back must not leave the app from there.
  await page.open(`${service.address}/login/email`)
  await hand.type('Email', service.email)
  await hand.tap('Get the code')
  await hand.find('Code from the email', { kind: 'input' })
  await hand.type('Code from the email', (await controls.ask('GET', `mail?to=${service.email}`)).code)
}
