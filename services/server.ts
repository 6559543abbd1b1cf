import { createServer, type IncomingMessage, type RequestListener, type Server } from 'node:http'
import type { AddressInfo, Socket } from 'node:net'
import { networkInterfaces } from 'node:os'
import { buffer } from 'node:stream/consumers'
import { BASES, MEASURING_STORAGE } from './ground/config.ts'
import { CUT } from './ground/faults.ts'
import { serveSockets } from './ground/socket-server.ts'
import type { Lab } from './lab.ts'

export interface ServeOptions {
  /** The first port to try for the page; 0 takes any. The services take one of the next. */
  port?: number
  /** Without it, only this machine is served. */
  host?: string
  pageServer?: Server
  /** Serves the client in place of its built files. */
  client?: RequestListener
}

/**
 * Stands for a lost connection. A browser quietly repeats a call that got no answer on a connection
 * it had used before; at an answer that contradicts itself it gives up.
 */
const LOST = 'HTTP/1.1 200 OK\r\nContent-Length: 1\r\nContent-Length: 2\r\n\r\n'

/** Listens on the port, or on the next free one. */
async function listen(server: Server, port: number, host: string): Promise<number> {
  try {
    await new Promise<void>((resolve, reject) => {
      server.once('error', reject)
      server.listen(port, host, () => {
        server.off('error', reject)
        resolve()
      })
    })
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EADDRINUSE') throw error
    return listen(server, port + 1, host)
  }
  return (server.address() as AddressInfo).port
}

async function bodyOf(request: IncomingMessage) {
  if (!request.url?.startsWith(`${BASES.uploaderBaseUrl}${MEASURING_STORAGE}/`)) {
    return { body: new Uint8Array(await buffer(request)) }
  }
  let size = 0
  for await (const chunk of request) size += chunk.length
  return { body: new Uint8Array(), size }
}

async function incomingFrom(request: IncomingMessage) {
  const { method = 'GET', url = '/', headers } = request
  const given = Object.entries(headers).map(([name, value]) => [name, String(value)])
  return {
    method,
    url: new URL(url, `http://${headers.host}`),
    headers: new Headers(Object.fromEntries(given)),
    ...(await bodyOf(request)),
  }
}

/** Firefox sends no media to 127.0.0.1, and a phone cannot: they need the other addresses too. */
function addressesOfThisMachine(): string[] {
  return Object.values(networkInterfaces())
    .flatMap((addresses) => addresses ?? [])
    .filter(({ family }) => family === 'IPv4')
    .map(({ address }) => address)
}

/** Puts a lab on two real ports: one for the page, one for the services. */
export async function serveLab(lab: Lab, options: ServeOptions = {}) {
  const { port = 0, host = '127.0.0.1', pageServer = createServer(), client } = options
  let servicesPort = 0
  lab.configure({ mediaHosts: host === '0.0.0.0' ? addressesOfThisMachine() : [host] })

  /** A browser repeats a call only on a connection that has served it before. */
  const keptConnections = new WeakSet<Socket>()

  const answerAs =
    (to: 'page' | 'services'): RequestListener =>
    async (request, response) => {
      const incoming = await incomingFrom(request).catch(() => null)
      // The caller left in the middle of its request, or sent none that can be read.
      if (!incoming) {
        request.socket.destroy()
        return
      }
      // By the name that the browser used, so that a phone finds the services too.
      const servicesOrigin = `http://${incoming.url.hostname}:${servicesPort}`
      let answer = await lab.answer(incoming, to, servicesOrigin)
      if (answer === CUT && keptConnections.has(request.socket)) {
        request.socket.destroy()
        return
      }
      // On a new one it would give up: the repetition is made for it.
      if (answer === CUT) answer = await lab.answer(incoming, to, servicesOrigin)
      keptConnections.add(request.socket)
      if (!(answer instanceof Response)) {
        request.socket.end(LOST)
        return
      }
      response.writeHead(answer.status, Object.fromEntries(answer.headers))
      response.end(Buffer.from(await answer.arrayBuffer()))
    }

  const answerPage = answerAs('page')
  pageServer.on('request', (request, response) => {
    const ours = !client || /^\/(config\.js|api\/)/.test(request.url ?? '')
    return ours ? answerPage(request, response) : client(request, response)
  })
  const services = createServer(answerAs('services'))
  const sockets = serveSockets(services, lab.sockets)

  const pagePort = await listen(pageServer, port, host)
  servicesPort = await listen(services, port && pagePort + 1, host)

  return {
    pagePort,
    servicesPort,
    async close(): Promise<void> {
      sockets.close()
      for (const server of [pageServer, services]) {
        server.closeAllConnections()
        await new Promise((resolve) => server.close(resolve))
      }
    },
  }
}
