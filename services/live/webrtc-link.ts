import { randomBytes } from 'node:crypto'
import { createSocket, type RemoteInfo } from 'node:dgram'
import { once } from 'node:events'
import {
  classes,
  DtlsServer,
  isMedia,
  isRtcp,
  keyLength,
  Message,
  methods,
  PictureLossIndication,
  ProtectionProfileAeadAes128Gcm as PROFILE,
  parseMessage,
  RTCDtlsTransport,
  RtcpPacketConverter,
  RtcpPayloadSpecificFeedback,
  RtpHeader,
  SrtcpSession,
  SrtpSession,
  saltLength,
  type Transport,
} from 'werift'

export interface LinkListeners {
  /** Gets each packet of sound or picture, decrypted. */
  onRtp(packet: Buffer): void
  /** The browser wants a key frame. */
  onPictureLoss(): void
  /** The browser has closed its side. */
  onClose(): void
  /** While this holds, the network is gone: nothing arrives, and nothing leaves. */
  isCut(): boolean
}

/** One WebRTC connection with a browser. */
export interface Link {
  ufrag: string
  password: string
  /** Of the certificate, by SHA-256. */
  fingerprint: string
  candidates: object[]
  sendRtp(packet: Buffer): void
  requestKeyFrame(ssrc: number): void
  close(): void
}

const certificate = await RTCDtlsTransport.SetupCertificate()

function dropIfMalformed(handlePacket: () => void) {
  try {
    handlePacket()
  } catch {
    // The library throws at whatever it cannot parse or authenticate.
  }
}

function mediaCiphers(dtls: DtlsServer) {
  const agreed = dtls.extractSessionKeys(keyLength(PROFILE), saltLength(PROFILE))
  const keys = {
    localMasterKey: agreed.localKey,
    localMasterSalt: agreed.localSalt,
    remoteMasterKey: agreed.remoteKey,
    remoteMasterSalt: agreed.remoteSalt,
  }
  const config = { profile: PROFILE, keys }
  return { rtp: new SrtpSession(config), rtcp: new SrtcpSession(config) }
}

function asksForKeyFrame(reports: Buffer): boolean {
  return RtcpPacketConverter.deSerialize(reports).some(
    (report) => 'feedback' in report && report.feedback instanceof PictureLossIndication,
  )
}

/** The browser may reach it at any of this machine's `hosts`. Its certificate is not checked. */
export async function openWebRtcLink(listeners: LinkListeners, hosts: string[]): Promise<Link> {
  const ufrag = randomBytes(4).toString('hex')
  const password = randomBytes(16).toString('hex')
  const socket = createSocket('udp4')
  socket.bind(0, hosts.length === 1 ? hosts[0] : '0.0.0.0')
  await once(socket, 'listening')
  socket.on('error', () => {}) // A datagram that cannot be sent or read is simply lost.
  const { port } = socket.address()

  /** The addresses that have shown the password. Nobody else is listened to. */
  const admitted = new Set<string>()
  let browser: RemoteInfo | undefined
  let ciphers: ReturnType<typeof mediaCiphers> | undefined

  function send(packet: Buffer, to = browser) {
    if (to && !listeners.isCut() && !datagrams.closed) socket.send(packet, to.port, to.address)
  }

  function close() {
    if (!datagrams.closed) socket.close()
    datagrams.closed = true
  }

  const datagrams: Transport = {
    type: 'udp',
    address: socket.address(),
    closed: false,
    onData: () => {}, // The DTLS server puts its own here.
    send: async (packet) => send(packet),
    close: async () => close(),
  }
  const dtls = new DtlsServer({
    transport: datagrams,
    cert: certificate.certPem,
    key: certificate.privateKey,
    signatureHash: certificate.signatureHash,
    srtpProfiles: [PROFILE],
    extendedMasterSecret: true,
  })
  dtls.onConnect.once(() => {
    ciphers = mediaCiphers(dtls)
  })
  dtls.onClose.once(listeners.onClose)

  /** ICE lite only answers the browser's checks, so it needs no credentials of the browser. */
  function answerCheck(packet: Buffer, from: RemoteInfo) {
    const key = Buffer.from(password)
    const check = parseMessage(packet, key)
    if (check?.messageClass !== classes.REQUEST) return
    admitted.add(`${from.address}:${from.port}`)
    if (!browser || check.attributesKeys.includes('USE-CANDIDATE')) browser = from
    const answer = new Message(methods.BINDING, classes.RESPONSE, check.transactionId)
    answer.setAttribute('XOR-MAPPED-ADDRESS', [from.address, from.port])
    send(answer.addMessageIntegrity(key).addFingerprint().bytes, from)
  }

  function receive(packet: Buffer, from: RemoteInfo) {
    if (packet.readUInt8(0) < 4) return answerCheck(packet, from)
    if (!admitted.has(`${from.address}:${from.port}`)) return
    if (!isMedia(packet)) return datagrams.onData(packet, [from.address, from.port])
    if (!ciphers) return
    if (!isRtcp(packet)) return listeners.onRtp(ciphers.rtp.decrypt(packet))
    if (asksForKeyFrame(ciphers.rtcp.decrypt(packet))) listeners.onPictureLoss()
  }

  socket.on('message', (packet, from) => {
    if (!listeners.isCut()) dropIfMalformed(() => receive(packet, from))
  })

  return {
    ufrag,
    password,
    fingerprint: certificate.getFingerprints()[0]?.value ?? '',
    candidates: hosts.map((ip, index) => ({
      foundation: `${index}`,
      priority: hosts.length - index,
      protocol: 'udp',
      type: 'host',
      ip,
      port,
    })),
    sendRtp(packet: Buffer) {
      dropIfMalformed(() => {
        const header = RtpHeader.deSerialize(packet)
        if (ciphers) send(ciphers.rtp.encrypt(packet.subarray(header.payloadOffset), header))
      })
    },
    requestKeyFrame(mediaSsrc: number) {
      if (!ciphers) return
      const feedback = new PictureLossIndication({ senderSsrc: 1, mediaSsrc })
      send(ciphers.rtcp.encrypt(new RtcpPayloadSpecificFeedback({ feedback }).serialize()))
    },
    close,
  }
}
