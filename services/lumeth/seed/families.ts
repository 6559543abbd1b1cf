/*
 * Holds the data for the seeded neighbourhood: six families with a child, a place and profile
 * choices, three of them with a listing, and two more listings for homes kept apart from the list.
 * Nothing runs here. Listings state only what differs from the plain one in `scenes.ts`, so a
 * change to that one shows through wherever a field is left out. Tests rely on some of these
 * values, among them the hourly price of 120,000 and the family without a listing that cannot be
 * asked for care.
 */
import { NEIGHBOURS } from '../../testing/people.ts'
import type { FamilyScene, ListingScene } from '../scenes.ts'

interface Family extends FamilyScene {
  phone: string
  name: string
  child: { firstName: string; sex: 'boy' | 'girl'; talks: string }
  /**
   * The child's age with a fraction. Where a listing gives `ownChildAge`, that is the same age in
   * whole years, 7.4 beside 7, so the two should be changed together.
   */
  years: number
  /**
   * Left out for a family that does not host. A need under `cannotHandle` must not also stand
   * under `canHandle`, and a missing `canHandle` means the plain list, which holds
   * 'medication_times'. A listing that refuses that need therefore has to give its own
   * `canHandle`, as the first family does.
   */
  listing?: ListingScene
}

/** All names are invented. */
export const FAMILIES: readonly Family[] = [
  {
    phone: NEIGHBOURS.SHIRIN,
    name: 'شیرین دلاوری',
    child: { firstName: 'کیارش', sex: 'boy', talks: 'few_words' },
    years: 7.4,
    neighbourhood: 'yousefabad',
    choices: {
      talks_understands: ['understands_pictures'],
      bothers: ['loud_sounds', 'waiting'],
      calms: ['music', 'firm_hug'],
      likes: ['trains', 'water'],
      does_alone: ['eats_alone'],
      watch_out: ['allergy'],
    },
    listing: {
      whoIsHome: { otherChildren: [{ age: 7 }, { age: 12 }] },
      home: { sizeM2: 110, floor: 4, lift: false, streetNoise: 'busy' },
      experience: { yearsWithAutisticChild: 5, ownChildAge: 7, jobOrTraining: 'مربی مهدکودک' },
      education: 'کارشناسی علوم تربیتی',
      canHandle: ['non_verbal', 'toileting', 'meltdowns'],
      cannotHandle: ['seizures', 'medication_times'],
      price: 120_000,
      about: 'عصرها خانه‌ایم. یک اتاق کم‌نور با تاب داریم و برنامهٔ روز را با تصویر نشان می‌دهیم.',
    },
  },
  {
    phone: NEIGHBOURS.LEILA,
    name: 'لیلا همتی',
    child: { firstName: 'باران', sex: 'girl', talks: 'sentences' },
    years: 8.6,
    neighbourhood: 'amirabad',
    choices: { bothers: ['crowds'], calms: ['quiet_place'], likes: ['drawing', 'animals'] },
    listing: {
      whoIsHome: { adults: 'من و مادرم', otherChildren: [{ age: 8 }], pets: 'یک گربه' },
      home: { sizeM2: 75, floor: 0, lift: false, yard: true, calmRoom: false },
      availability: { days: ['thu', 'fri'], from: '10:00', to: '18:00', maxHours: 3 },
      education: 'دیپلم',
      canHandle: ['very_active', 'medication_times'],
      cannotHandle: ['toileting'],
      price: 0,
      about: 'آخر هفته‌ها در حیاط نقاشی می‌کشیم. خوشحال می‌شوم باران هم‌بازی داشته باشد.',
    },
  },
  {
    phone: NEIGHBOURS.NARGES,
    name: 'نرگس توکلی',
    child: { firstName: 'ایلیا', sex: 'boy', talks: 'no_words' },
    years: 11.2,
    neighbourhood: 'saadatabad',
    choices: { bothers: ['plan_change'], likes: ['puzzles'], day_and_night: ['wakes_at_night'] },
    listing: {
      whoIsHome: { otherChildren: [{ age: 11 }] },
      home: { sizeM2: 140, floor: 2, stairs: true },
      availability: { days: ['sun', 'tue', 'thu'], from: '14:00', to: '21:00', maxHours: 6 },
      experience: { yearsWithAutisticChild: 9, ownChildAge: 11, jobOrTraining: 'پرستار کودکان' },
      education: 'کارشناسی پرستاری',
      canHandle: ['non_verbal', 'toileting', 'medication_times', 'seizures'],
      price: 'negotiable',
    },
  },
  {
    phone: NEIGHBOURS.BABAK,
    name: 'بابک یزدانی',
    child: { firstName: 'رادین', sex: 'boy', talks: 'few_words' },
    years: 4.7,
    neighbourhood: 'yousefabad',
    choices: {
      bothers: ['loud_sounds', 'new_places'],
      calms: ['favourite_toy'],
      likes: ['cars', 'very_selective'],
      watch_out: ['wanders_off'],
    },
  },
  {
    phone: NEIGHBOURS.MINA,
    name: 'مینا شریفی',
    child: { firstName: 'هانا', sex: 'girl', talks: 'sentences' },
    years: 14.5,
    neighbourhood: 'sadeghiyeh',
    // She points as Nika does, which clients have no sentence for.
    choices: { talks_understands: ['points_to_ask'], bothers: ['bright_light'], likes: ['water'] },
  },
  {
    phone: NEIGHBOURS.FARIBA,
    name: 'فریبا معتمدی',
    child: { firstName: 'آرتین', sex: 'boy', talks: 'no_words' },
    years: 6.8,
    neighbourhood: 'tehranpars',
    choices: { bothers: ['crowds', 'touch'], calms: ['rocking'], does_alone: ['toilet_with_help'] },
  },
]

/**
 * Gives no price, so a host without an earlier listing gets the plain 100,000 an hour. `canHandle`
 * comes from the plain listing too, and 'seizures' is not in it, so the two lists do not clash.
 */
export const MARYAMS_HOME: ListingScene = {
  whoIsHome: { otherChildren: [{ age: 6 }] },
  experience: { ownChildAge: 6, jobOrTraining: 'دورهٔ آموزش والدین' },
  education: 'کارشناسی گرافیک',
  cannotHandle: ['seizures'],
  about: 'خانه‌مان آرام است و نیکا بازی با آب و جورچین را دوست دارد.',
}

/**
 * The 0 is turned into the kind 'free' with a null amount. `home` names two fields, and the
 * others, such as the floor and the lift, stay as they were.
 */
export const SARAS_HOME: ListingScene = {
  whoIsHome: { adults: 'خودم' },
  home: { sizeM2: 60, calmRoom: false },
  experience: { yearsWithAutisticChild: 3 },
  price: 0,
}
