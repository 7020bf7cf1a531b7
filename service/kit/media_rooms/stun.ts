// The checks by which a client finds out how it reaches this side, which answers and never asks itself (ICE-lite).
import { createHmac } from 'node:crypto'
import type { RemoteInfo } from 'node:dgram'
import { crc32 } from 'node:zlib'

const bindingRequest = 0x0001
const bindingAnswer = 0x0101
const cookie = 0x2112a442
const username = 0x0006
const useCandidate = 0x0025

export const isStun = (data: Buffer) => data[0]! < 2

/** The name of the peer that the client looks for, and whether it has chosen this way to it. */
export function readCheck(data: Buffer): { name: string; isChosen: boolean } | undefined {
  if (data.length < 20 || data.readUInt16BE(0) !== bindingRequest || data.readUInt32BE(4) !== cookie)
    return undefined
  let name = ''
  let isChosen = false
  for (let at = 20; at + 4 <= data.length; ) {
    const type = data.readUInt16BE(at)
    const length = data.readUInt16BE(at + 2)
    if (type === username) name = data.toString('utf8', at + 4, at + 4 + length).split(':')[0]!
    if (type === useCandidate) isChosen = true
    at += 4 + ((length + 3) & ~3)
  }
  return { name, isChosen }
}

export function answerCheck(check: Buffer, from: RemoteInfo, password: string): Buffer {
  const answer = Buffer.alloc(20 + 12 + 24 + 8)
  // While a signature is made, the length in the header has to end with it.
  const endAt = (end: number) => answer.writeUInt16BE(end - 20, 2)
  answer.writeUInt16BE(bindingAnswer, 0)
  check.copy(answer, 4, 4, 20)
  answer.writeUInt32BE(0x00200008, 20) // XOR-MAPPED-ADDRESS
  answer.writeUInt16BE(1, 24)
  answer.writeUInt16BE(from.port ^ (cookie >>> 16), 26)
  const address = from.address.split('.').reduce((sum, byte) => sum * 256 + Number(byte), 0)
  answer.writeUInt32BE((address ^ cookie) >>> 0, 28)
  answer.writeUInt32BE(0x00080014, 32) // MESSAGE-INTEGRITY
  endAt(56)
  createHmac('sha1', password).update(answer.subarray(0, 32)).digest().copy(answer, 36)
  answer.writeUInt32BE(0x80280004, 56) // FINGERPRINT
  endAt(64)
  answer.writeUInt32BE((crc32(answer.subarray(0, 56)) ^ 0x5354554e) >>> 0, 60)
  return answer
}
