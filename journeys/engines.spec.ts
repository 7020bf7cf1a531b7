// One member's day in the engines of iPhones and of Firefox, whose drivers lie in engines/. A large feature adds a step
// of its own to engines/steps, and here to the shortest part of the day: what fails hides only what follows in its part.
import { writeFile } from 'node:fs/promises'
import { startService } from '../service/service'
import { startFirefox } from './engines/firefox'
import { Hand } from './engines/hand'
import { goBack } from './engines/steps/back'
import { hearOfMessage } from './engines/steps/banner'
import { callFriend } from './engines/steps/call'
import { readAndWrite } from './engines/steps/chat'
import { sendPhotoToFriend } from './engines/steps/chat_photo'
import { likePost, scrollFar, seePosts } from './engines/steps/feed'
import { changeLanguage } from './engines/steps/language'
import { talkInStream } from './engines/steps/live'
import { startWithoutService } from './engines/steps/offline'
import { keepOrder } from './engines/steps/order'
import { pasteBook } from './engines/steps/paste'
import { changePhoto } from './engines/steps/photo'
import { publishPhoto, publishVideo } from './engines/steps/publishing'
import { swipeReels, watchReel } from './engines/steps/reels'
import { reportPost } from './engines/steps/report'
import { signIn } from './engines/steps/sign_in'
import { shareStory, watchStories } from './engines/steps/stories'
import { watchStream } from './engines/steps/stream'
import { takeUpdate } from './engines/steps/update'
import type { Visit } from './engines/visit'
import { startWebkit } from './engines/webkit'
import { test } from './journey'
import { Controls } from './tavo'

const day: Record<string, Record<string, (visit: Visit) => Promise<void>>> = {
  morning: {
    'swipes to the next reel': swipeReels,
    'watches a reel, and comes back to it': watchReel,
    'sees posts and their pictures': seePosts,
    'likes a post': likePost,
    'scrolls far': scrollFar,
    'hears of a message': hearOfMessage,
    'reads and writes messages': readAndWrite,
    'sends a photo to a friend': sendPhotoToFriend,
  },
  noon: {
    'goes back': goBack,
    'pastes a book into a message': pasteBook,
    'changes the language, and reloads': changeLanguage,
    'sends a photo': changePhoto,
    'publishes a photo': publishPhoto,
    'publishes a video': publishVideo,
    'calls a friend': callFriend,
    'keeps order in a stream': keepOrder,
  },
  evening: {
    'watches a stream': watchStream,
    'reports a post': reportPost,
    'watches stories': watchStories,
    'shares a story': shareStory,
    'talks in a stream': talkInStream,
    'takes an update': takeUpdate,
    'starts without the service': startWithoutService,
  },
}

const engines = { webkit: startWebkit, firefox: startFirefox }
const present = process.env.ENGINES?.split(' ') ?? Object.keys(engines)

for (const [name, start] of Object.entries(engines).filter(([name]) => present.includes(name)))
  for (const [part, steps] of Object.entries(day))
    test(`a member's ${part} in ${name}`, async ({ browserName: _ }, info) => {
      test.setTimeout(600_000)
      const service = await startService()
      const page = await start()
      try {
        await page.resize({ width: 390, height: 844 })
        const visit = { hand: new Hand(page), page, service, controls: new Controls(service.address) }
        await test.step('signs in', () => signIn(visit))
        for (const [title, step] of Object.entries(steps)) await test.step(title, () => step(visit))
      } catch (error) {
        // Where the engine itself has gone, there is nothing to see, and the first error counts.
        const picture = await page.screenshot().catch(() => undefined)
        if (picture) await writeFile(info.outputPath('screen.png'), picture)
        throw error
      } finally {
        await page.stop()
        await service.close()
      }
    })
