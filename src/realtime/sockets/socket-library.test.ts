import { io } from 'socket.io-client'
import { expect, it } from 'vitest'
import { createLab } from '../../../services/lab.ts'
import { serveLab } from '../../../services/server.ts'
import { createFakeClock } from '../../../services/testing/fake-clock.ts'
import { createChatV2Socket } from './chat-v2-socket.ts'
import { createLabPage } from './testing/lab-page.ts'

// The other tests stand in for the library: this one notices when it behaves differently.
it('comes back over the real library after a break, a close, a lost network and a refused token', async () => {
  const clock = createFakeClock()
  const lab = createLab({ clock })
  const { servicesPort, close } = await serveLab(lab)
  const { page, signIn, signal, tab } = createLabPage(lab, clock)
  page.loadSocketClient = async () => io
  const socket = createChatV2Socket(page, `http://127.0.0.1:${servicesPort}/chat-v2`)
  const next = (wanted: string) =>
    new Promise<void>((resolve) => {
      const stop = socket.onStateChange((state) => {
        if (state !== wanted) return
        stop()
        resolve()
      })
    })
  const cut = async (how: 'broken' | 'ended') => {
    const isGone = next('disconnected')
    lab.sockets.cut(undefined, how)
    await isGone
    const isBack = next('connected')
    await clock.advance(2000)
    await isBack
  }
  try {
    const isThere = next('connected')
    const token = signIn('+989121110001')
    socket.connect(token)
    await isThere
    await cut('broken')
    await cut('ended')
    const isReplaced = next('connected')
    signal('offline')
    await isReplaced
    lab.driver.expireAccessTokens()
    await cut('broken')
    expect(socket.getSocket()?.auth).toEqual({ token: tab.state().token })
    expect(tab.state().token).not.toBe(token)
  } finally {
    socket.disconnect()
    await close()
    lab.close()
  }
})
