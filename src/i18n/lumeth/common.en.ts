/** What several of peer care's screens show. */
export default {
  list: {
    myPage: 'See my page',
    loading: 'Looking nearby…',
  },
  card: {
    band: {
      same_neighbourhood: 'Same neighbourhood',
      under_3km: 'Under 3 km',
      under_8km: 'Under 8 km',
      same_city: 'Same city',
    },
    age: {
      '3_5': '3–5 years',
      '6_9': '6–9 years',
      '10_13': '10–13 years',
      '14_17': '14–17 years',
      '18_plus': '18 and over',
    },
    sex: {
      boy: 'boy',
      girl: 'girl',
    },
    host: 'Host',
    free: 'free',
    hourly: '{{amount}} per hour',
    negotiable: 'price negotiable',
    negotiableShort: 'Negotiable',
    rating: '{{avg}} ({{count}})',
    noRating: 'No ratings yet',
    unverified: 'Unverified',
    verifiedIdentity: 'Identity verified',
    verifiedCredential: 'Credential verified',
    viewHost: 'Host page',
    actionFailed: 'Not done. Try again.',
    someFamily: 'A family',
  },
  shared: {
    back: 'Back',
  },
  host: {
    when: {
      title: 'When',
    },
    handle: {
      non_verbal: 'a non-verbal child',
      toileting: 'toileting',
      meltdowns: 'meltdowns',
      medication_times: 'medication times',
      very_active: 'a very active child',
      seizures: 'epilepsy or seizures',
    },
    invalidPrice: 'Enter an hourly amount.',
    hostedCount_one: '{{n}} time hosted',
    hostedCount_other: '{{n}} times hosted',
    hostedNew: 'New host',
  },
  hostPage: {
    error: 'This host page could not be loaded.',
    stars: '{{n}} of 5',
  },
  care: {
    back: 'Back',
    unsureRequest:
      "We can't tell yet whether your request arrived. We keep looking, and no second one goes out meanwhile. Once you are online, this takes two minutes at most.",
    responsibility:
      "Quorel introduces hosts; knowing and choosing them is each family's own responsibility.",
    priceFree: 'Free',
    sent: 'Request sent. You will hear back from the host here.',
    stars: 'Stars',
    starN_one: '{{n}} star',
    starN_other: '{{n}} stars',
    hoursN: '{{n}} h',
    hostFallback: 'the host',
    familyFallback: 'a family',
    childFallback: 'the child',
  },
} as const
