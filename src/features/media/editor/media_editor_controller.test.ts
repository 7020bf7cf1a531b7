import fc from 'fast-check'
import { expect, test, vi } from 'vitest'
import { once } from '@/core/runs'
import type { OpenedPhoto } from '@/platform/photos/photos'
import { mirror, turnLeft } from '../domain/edit/frame'
import { nextId } from '../domain/edit/layers'
import type { MediaEditState } from '../domain/edit/media_edit'
import type { PreparedMedia } from '../domain/prepared_media'
import { MediaEditorController } from './media_editor_controller'

const photo = {} as OpenedPhoto

function open(initial?: MediaEditState, openMedia = () => Promise.resolve(photo)) {
  const exports: { resolve: (made: PreparedMedia) => void; reject: (error: Error) => void }[] = []
  const none = () => Promise.reject(new Error('This is a photo'))
  const editor = new MediaEditorController(
    {
      exportPhotoEdit: () => new Promise((resolve, reject) => exports.push({ resolve, reject })),
      renderVideo: none,
      openPhoto: none,
    },
    { open: openMedia, initial },
  )
  return { editor, exports }
}

const changes = {
  turn: editor => editor.change({ frame: turnLeft(editor.look.frame) }, 'frame'),
  mirror: editor => editor.change({ frame: mirror(editor.look.frame) }, 'frame'),
  brighten: editor => editor.change({ tuning: { brightness: Math.random() } }, 'brightness'),
  filter: editor => editor.change({ filter: 'Juno' }, 'filter'),
  write: editor => {
    const { layers } = editor.look
    const place = { x: 1, y: 2, scale: 1, turn: 0 }
    const text = { words: 'a', colour: '#ffffff', ground: 'full', align: 'left', size: 32 } as const
    editor.change({ layers: [...layers, { kind: 'text', id: nextId(layers), ...place, ...text }] })
  },
} satisfies Record<string, (editor: MediaEditorController) => void>

const moves = {
  undo: editor => editor.undo?.(),
  redo: editor => editor.redo?.(),
  openTool: editor => editor.openTool('tune'),
  keep: editor => editor.closeTool({ keeps: true }),
  drop: editor => editor.closeTool({ keeps: false }),
} satisfies Record<string, (editor: MediaEditorController) => void>

test('the same place in the history always gives the same picture, also after the editor was closed', () => {
  const names = [...Object.keys(changes), ...Object.keys(moves), 'reopen'] as (
    | keyof typeof changes
    | keyof typeof moves
    | 'reopen'
  )[]
  fc.assert(
    fc.property(fc.array(fc.constantFrom(...names), { maxLength: 60 }), steps => {
      let { editor } = open()
      const pictures = [JSON.stringify(editor.look)]
      for (const step of steps) {
        if (step === 'reopen')
          editor = open(JSON.parse(JSON.stringify({ history: editor.state.history }))).editor
        else if (step in moves) moves[step as keyof typeof moves](editor)
        else {
          const before = editor.state.history
          changes[step as keyof typeof changes](editor)
          if (editor.state.history !== before) {
            pictures.length = editor.state.history.position
            pictures.push(JSON.stringify(editor.look))
          }
        }
        expect(JSON.stringify(editor.look)).toBe(pictures[editor.state.history.position])
      }
      while (editor.undo) editor.undo()
    }),
  )
})

test('one slider is one step, for as long as its tool is open', () => {
  const { editor } = open()
  editor.openTool('tune')
  for (const brightness of [0.1, 0.2, 0.3]) editor.change({ tuning: { brightness } }, 'brightness')
  editor.change({ tuning: { brightness: 0.3, tint: 1 } }, 'tint')
  editor.closeTool({ keeps: true })
  editor.openTool('tune')
  expect(editor.undo, 'an open tool takes back only what it did').toBeNull()
  editor.change({ tuning: { brightness: 0.5, tint: 1 } }, 'tint')
  expect(editor.state.history.steps.map(({ look }) => look.tuning)).toEqual([
    {},
    { brightness: 0.3 },
    { brightness: 0.3, tint: 1 },
    { brightness: 0.5, tint: 1 },
  ])
  editor.closeTool({ keeps: false })
  expect(editor.look.tuning).toEqual({ brightness: 0.3, tint: 1 })
  editor.redo!()
  expect(editor.look.tuning).toEqual({ brightness: 0.5, tint: 1 })
})

test('what a tool did before is neither changed nor lost when it is opened again there', () => {
  const { editor } = open()
  editor.openTool('tune')
  editor.change({ tuning: { brightness: 0.3 } }, 'brightness')
  editor.change({ tuning: { brightness: 0.3, tint: 1 } }, 'tint')
  editor.closeTool({ keeps: true })
  editor.undo!()
  editor.openTool('tune')
  editor.change({ tuning: { brightness: 0.9 } }, 'brightness')
  editor.closeTool({ keeps: false })
  expect(editor.look.tuning).toEqual({ brightness: 0.3 })
})

test('an edited photo that is opened again has changed only once it looks otherwise', () => {
  const { editor } = open()
  changes.turn(editor)
  const again = open({ history: editor.state.history }).editor
  expect(again.hasChanges).toBe(false)
  again.undo!()
  expect(again.hasChanges).toBe(true)
  again.redo!()
  expect(again.hasChanges).toBe(false)
})

test('two taps on "Done" make one export, and a cancelled one leaves nothing behind', async () => {
  const { editor, exports } = open()
  const prepared = { sha256: 'a' } as PreparedMedia
  const first = editor.export()
  const second = editor.export()
  await vi.waitFor(() => expect(exports).toHaveLength(1))
  editor.cancelExport()
  expect(await first).toBeUndefined()
  expect(await second).toBeUndefined()
  exports[0]!.resolve(prepared)

  const third = editor.export()
  await vi.waitFor(() => expect(exports).toHaveLength(2))
  exports[1]!.reject(new Error('no memory'))
  await expect(third).rejects.toThrow('no memory')

  const last = editor.export()
  await vi.waitFor(() => expect(exports).toHaveLength(3))
  exports[2]!.resolve(prepared)
  expect((await last)?.prepared).toBe(prepared)
})

test('what was opened at the second try can be exported, too', async () => {
  const openMedia = vi.fn(() => Promise.resolve(photo)).mockRejectedValueOnce(new Error('no line'))
  const { editor, exports } = open(undefined, once(openMedia))
  await vi.waitFor(() => expect(editor.state.error).toBeDefined())
  await editor.open()
  expect(editor.state.opened).toBe(photo)
  const made = editor.export()
  await vi.waitFor(() => expect(exports).toHaveLength(1))
  exports[0]!.resolve({ sha256: 'a' } as PreparedMedia)
  expect((await made)?.prepared.sha256).toBe('a')
  expect(openMedia).toHaveBeenCalledTimes(2)
})
