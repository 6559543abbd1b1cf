import type { Translated } from '../texts.ts'
import type en from './practitioner.en.ts'

export default {
  level: {
    confirm: {
      sentenceYou: 'می‌توانید مسیر رشد را ببینید، در آن ثبت کنید و پله‌ها را تأیید کنید.',
    },
    log: {
      sentenceYou: 'می‌توانید مسیر رشد را ببینید و در آن ثبت کنید. تأیید پله‌ها با خانواده می‌ماند.',
    },
    read: {
      sentenceYou: 'می‌توانید مسیر رشد را ببینید و درباره‌اش یادداشت بنویسید، بدون ثبت چیز دیگری.',
    },
  },
  code: {
    expiresShort: 'این کد تا {{date}}، ساعت {{time}} کار می‌کند.',
  },
  invites: {
    practitionerRow: 'کدی برای دعوت از یک خانواده.',
  },
  practitioner: {
    invite: 'دعوت از خانواده',
    enterCode: 'وارد کردن کد خانواده',
    inviteTitle: 'دعوت از خانواده',
    inviteIntro:
      'این کد را به خانواده بدهید. آن‌ها فرزندشان را انتخاب می‌کنند و می‌گویند چه چیزهایی را ببینید.',
    issuing: 'در حال ساختن کد…',
    shareText:
      'کد دعوت کورل برای اتصال به {{name}}، درمانگر فرزندتان: {{code}} — یا این لینک را باز کنید:',
    shareTextNoName: 'کد دعوت کورل برای اتصال به درمانگر: {{code}} — یا این لینک را باز کنید:',
    inviteFoot: 'هر بار که «دعوت از خانواده» را بزنید، کد تازه‌ای ساخته می‌شود.',
    addTitle: 'افزودن خانواده',
    addAria: 'دعوت یا کد خانواده',
    inviteCaption: 'کدی می‌سازیم تا به خانواده بدهید',
    enterCodeCaption: 'خانواده به شما کد داده است',
  },
  redeem: {
    title: 'کد خانواده',
    intro:
      'خانواده‌ای که برایتان کد ساخته است، آن را به شما می‌دهد. کد را اینجا وارد کنید تا ببینید برای کدام کودک است.',
    fieldLabel: 'کد خانواده',
    check: 'دیدن دعوت',
    offerOverline: 'دعوت خانواده',
    offerTitle: 'دعوت به کار با {{child}}',
    offerLabel: 'در مسیر رشد با نام «{{label}}» دیده می‌شوید.',
    accept: 'پذیرفتن',
    notNow: 'الان نه',
    done: 'وصل شدید. از حالا با {{child}} کار می‌کنید.',
    toHome: 'رفتن به بخش درمانگر',
  },
} satisfies Translated<typeof en>
