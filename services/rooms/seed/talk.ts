/*
 * Holds the written content of the seed: the extra parents' names, five rooms with their members
 * and conversations, and the comments on the ended event. It is plain data that `seedRooms` walks
 * through in order, turning phone numbers into accounts and hours into times. People are given by
 * phone number throughout, so each must have an account before the rooms are laid.
 */
import { AMIR, ELHAM, MARYAM, PARVIN } from '../../testing/people.ts'
import type { NewRoom, Role } from '../store.ts'
import { PARENTS, ROOMS } from './ids.ts'

const { leila, babak, shirin, kamran, golnaz, pouya } = PARENTS

/**
 * Phone, first name, last name, in the order in which `seedRooms` takes them apart. The people
 * from `testing/people.ts` are not listed, so their accounts must exist already.
 */
export const NAMES = [
  [leila, 'لیلا', 'مرادی'],
  [babak, 'بابک', 'توکلی'],
  [shirin, 'شیرین', 'دادگر'],
  [kamran, 'کامران', 'یزدانی'],
  [golnaz, 'گلناز', 'بهشتی'],
  [pouya, 'پویا', 'زندی'],
] as const

/** Hours before the first start, who, what, and whether the host has pinned it. */
type Line = readonly [hoursAgo: number, phone: string, said: string, pinned?: 'pinned']

/**
 * `host` is kept apart from `members` and must not be repeated there: the host enters when the
 * room is created, the others are admitted one by one afterwards.
 */
interface SeededRoom {
  /**
   * The id is required here because the tests and the seeded events refer to these rooms by it.
   */
  room: NewRoom & { roomId: string }
  host: string
  /**
   * Without a role, the person is a plain member.
   */
  members: readonly (readonly [phone: string, role?: Role])[]
  /**
   * From the oldest to the newest, so the hours must fall from line to line: they set the time of
   * a message, but the order of the list sets the order in which it is added. Fractions place
   * replies minutes apart: 98 and 97.6 are 24 minutes from each other.
   */
  lines: readonly Line[]
}

/**
 * A room takes its rules as one string, so the list is packed as JSON.
 */
const rules = (...texts: string[]) => JSON.stringify(texts)

/**
 * The tests lean on details here. In the sleep room, the first line must be the host's and the
 * second a plain member's, and the word that is searched for must stay in a single line. The
 * parents' room needs its host, co-host, moderator and plain member for the checks of rank, and
 * Kamran's offer of syrup, nine hours back, is what Shirin reports an hour later. Sara belongs to
 * none of the rooms, which lets the tests use her as the outsider. Whoever writes in a room has to
 * be its host or one of its members.
 */
export const SEEDED_ROOMS: readonly SeededRoom[] = [
  {
    room: {
      roomId: ROOMS.sleep,
      title: 'خواب کودک',
      description: 'برای شب‌هایی که تمام نمی‌شوند. تجربه‌هایمان را از خواباندن و بیدار شدن‌ها می‌گوییم.',
      category: 'sleep',
      rules: rules('دارو و مقدار مصرف پیشنهاد ندهید.', 'عکس کودک دیگران را نفرستید.'),
    },
    host: ELHAM,
    members: [[leila, 'moderator'], [MARYAM], [babak], [shirin], [golnaz], [pouya]],
    lines: [
      [120, ELHAM, 'خوش آمدید. اینجا هیچ سؤالی کوچک نیست؛ هر ساعتی از شب بنویسید.', 'pinned'],
      [98, shirin, 'دخترم سه شب است ساعت سه بیدار می‌شود و تا صبح نمی‌خوابد. کسی این را گذرانده؟'],
      [97.6, babak, 'ما هم داشتیم. خواب ظهر را کوتاه کردیم و دو هفته طول کشید تا بهتر شود.'],
      [97.1, MARYAM, 'برای ما چراغ‌خواب کم‌نور و همان یک قصهٔ همیشگی کمک کرد.'],
      [
        96,
        ELHAM,
        'یک هفته ساعت خواب و بیداری را یادداشت کنید. الگو معمولاً خودش را نشان می‌دهد.',
        'pinned',
      ],
      [73, golnaz, 'پتوی سنگین را کسی امتحان کرده؟'],
      [72.5, leila, 'پیش از خریدن با کاردرمانگرش حرف بزنید. برای هر بچه‌ای مناسب نیست.'],
      [50, pouya, 'کارت‌های تصویری مسواک، لباس و قصه را به در اتاق زدیم. خودش یکی‌یکی برمی‌دارد.'],
      [49.7, MARYAM, 'چه فکر خوبی. خودتان کشیدید؟'],
      [49.5, pouya, 'از وسایل خودش عکس گرفتم و چاپ کردم.'],
      [20, shirin, 'دیشب برای اولین بار تا شش صبح خوابید. خودم از نگرانی دو بار بیدار شدم.'],
      [19.8, babak, 'مبارک است. نوبت خواب خودتان هم می‌رسد.'],
      [3, leila, 'نشست پس‌فردا دربارهٔ بیدار شدن‌های شبانه است. سؤال‌هایتان را همین‌جا بنویسید.'],
    ],
  },
  {
    room: {
      roomId: ROOMS.independence,
      title: 'کارهای روزانه',
      description: 'لباس پوشیدن، غذا خوردن، دستشویی رفتن: قدم‌های کوچک تا استقلال.',
      category: 'daily-independence',
      rules: rules('بچه‌ها را با هم مقایسه نکنید.'),
      sponsored: JSON.stringify({
        text: 'کتاب‌های تصویری کارهای روزانه، از نشر بادبادک آبی',
        url: 'https://example.com/badbadak',
      }),
    },
    host: leila,
    members: [[golnaz], [kamran], [babak], [pouya]],
    lines: [
      [140, leila, 'هر هفته یک کار کوچک انتخاب می‌کنیم. این هفته: جوراب پوشیدن.', 'pinned'],
      [90, golnaz, 'جوراب را تا پاشنه خودم می‌کشم و بقیه‌اش با اوست. خیلی ذوق می‌کند.'],
      [89, babak, 'درز جوراب پسرم را اذیت می‌کرد. پشت‌ورو می‌پوشد و راحت است.'],
      [41, pouya, 'برای قاشق گرفتن چه کردید؟ هنوز با دست می‌خورد.'],
      [40.5, leila, 'با ماست سفت شروع کنید که از قاشق نریزد. دستهٔ کلفت هم کمک می‌کند.'],
      [6, golnaz, 'امروز هر دو لنگه را خودش پوشید. لنگه‌به‌لنگه، ولی خودش.'],
    ],
  },
  {
    room: {
      roomId: ROOMS.parents,
      title: 'حال خودمان',
      description: 'جایی برای مادرها و پدرها، که از خستگی و دلخوشی خودشان بگویند.',
      category: 'parent-support',
      rules: rules('گوش می‌دهیم و قضاوت نمی‌کنیم.', 'حرف‌های اینجا همین‌جا می‌ماند.', 'تبلیغ نکنید.'),
    },
    host: MARYAM,
    members: [
      [ELHAM, 'cohost'],
      [AMIR, 'moderator'],
      [PARVIN],
      [leila],
      [babak],
      [shirin],
      [kamran],
    ],
    lines: [
      [
        160,
        MARYAM,
        'سلام. این اتاق برای خود ماست. لازم نیست حالتان خوب باشد تا بنویسید.',
        'pinned',
      ],
      [110, shirin, 'امروز در مهمانی باز پرسیدند چرا حرف نمی‌زند. تا خانه گریه کردم.'],
      [109.7, leila, 'می‌فهمم. من یک جمله آماده دارم: «دارد با سرعت خودش یاد می‌گیرد.»'],
      [109, PARVIN, 'من مادربزرگم و اول‌ها خودم همین را می‌پرسیدم. آدم‌ها یاد می‌گیرند دخترم.'],
      [70, ELHAM, 'روزی ده دقیقه فقط برای خودتان. این هم بخشی از مراقبت از کودک است.', 'pinned'],
      [46, babak, 'پدرها هم اینجا هستند؟ من جایی برای گفتن این حرف‌ها نداشتم.'],
      [45.8, AMIR, 'هستیم. خوش آمدی.'],
      [9, kamran, 'شربت گیاهی ما بچه را یک‌ماهه به حرف می‌آورد. برای سفارش پیام بدهید.'],
      [8.5, shirin, 'لطفاً اینجا چیزی نفروشید.'],
      [2, MARYAM, 'دورهمی امروز را یادتان نرود. با دوربین خاموش هم می‌شود آمد.'],
    ],
  },
  {
    room: {
      roomId: ROOMS.paid,
      title: 'پرسش از کاردرمانگر',
      description: 'گروهی کوچک که در آن کاردرمانگر هر روز به پرسش‌های شما پاسخ می‌دهد.',
      category: 'support',
      visibility: 'private',
      priceToman: 180_000,
      rules: rules('پاسخ‌ها جای ارزیابی حضوری را نمی‌گیرد.'),
    },
    host: ELHAM,
    members: [[golnaz], [shirin]],
    lines: [
      [60, ELHAM, 'سن کودک را هم کنار پرسشتان بنویسید. هر روز تا عصر پاسخ می‌دهم.', 'pinned'],
      [30, golnaz, 'پنج‌ساله است و از صدای سشوار فرار می‌کند. عادتش بدهیم یا نه؟'],
      [26, ELHAM, 'آرام‌آرام. اول بگذارید از اتاق دیگر بشنود و خودش بگوید کی خاموش شود.'],
    ],
  },
  {
    room: {
      roomId: ROOMS.centre,
      title: 'خانواده‌های مرکز',
      description: 'خبرها و برنامه‌های مرکز، برای خانواده‌هایی که به آن می‌آیند.',
      category: 'family',
      visibility: 'center',
    },
    host: ELHAM,
    members: [[pouya], [leila]],
    lines: [
      [52, ELHAM, 'اتاق بازی تازه آماده شد. از هفتهٔ بعد پیش از جلسه‌ها باز است.'],
      [51, pouya, 'چه خوب. خواهرش هم می‌تواند بیاید؟'],
      [50.5, ELHAM, 'بله، همراه یک بزرگ‌تر.'],
    ],
  },
]

/**
 * Said during the ended event in the sleep room, in this order and five minutes apart, so Babak's
 * question has to stay ahead of Elham's answer. All four writers belong to that room, where their
 * roles are looked up.
 */
export const COMMENTS = [
  [shirin, 'سلام، صدا خوب می‌آید.'],
  [babak, 'حمام را پیش از شام ببریم یا بعدش؟'],
  [ELHAM, 'هر کدام که آرام‌ترش می‌کند. مهم این است که ترتیب هر شب یکی باشد.'],
  [golnaz, 'ممنون. از امشب امتحان می‌کنیم.'],
] as const
