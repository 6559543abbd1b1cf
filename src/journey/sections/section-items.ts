import type { QueryClient } from '@tanstack/react-query'
import type { createJourneyClient } from '#account/child/journey-client.ts'
import type { OverviewSection, ProfileItem } from '#account/child/records.ts'
import { AT_ONCE } from '#core/cache/at-once.ts'
import { changeHeld, keepAnswer } from '#core/cache/held-reads.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { statusOf } from '#core/http/failure.ts'
import type { Write } from '#core/writes/create-writes.ts'
import { catalogueSiblings, choicesDroppedBy } from './catalogue-rules.ts'
import { laidOver, type Words } from './item-label.ts'

/** Saves what one form holds, as often as it is pressed. */
export type SaveWords = (words: Words) => Write<unknown, void, Words>

const says = (item: Words, { label, value }: Words) => item.label === label && item.value === value

const unless = (status: number) => (error: unknown) => {
  if (statusOf(error) !== status) throw error
}

/**
 * The items of one section, and every change to them. An accepted change is shown at once, so that
 * the list is true even when the read after it is slow or fails.
 */
export function createSectionItems(
  api: ReturnType<typeof createJourneyClient>,
  cache: QueryClient,
  personId: string,
  sectionKey: string,
) {
  const queryKey = queryKeys.journey.items(personId, sectionKey)
  const queryFn = () => api.sectionItems(personId, sectionKey)
  const shown = () => cache.getQueryData<ProfileItem[]>(queryKey) ?? []

  const show = (change: (items: ProfileItem[]) => ProfileItem[]) =>
    changeHeld(cache, queryKey, change)

  /** Shows an item, in its place if a read has brought it before its own answer came. */
  const put = (item: ProfileItem) =>
    show((items) =>
      items.some(({ id }) => id === item.id)
        ? items.map((other) => (other.id === item.id ? item : other))
        : [...items, item],
    )

  const readTruth = async () => keepAnswer(cache, queryKey, await queryFn())

  /** A change that may be sent again, as it does the same again. */
  const write = <Carried>(
    carries: Carried,
    send: () => Promise<unknown>,
    isDone: (items: ProfileItem[]) => boolean,
  ): Write<unknown, void, Carried> => ({
    carries,
    second: 'nothing',
    send,
    find: async () => isDone(await readTruth()),
    async refresh() {
      void cache.invalidateQueries({ queryKey })
      // The care sheet may have been opened while this was on its way.
      void cache.resetQueries({ queryKey: queryKeys.journey.factsheet(personId) })
    },
  })

  async function drop(id: string) {
    await api.removeProfileItem(id).catch(unless(404))
    await show((items) => items.filter((item) => item.id !== id))
  }

  function toggle(section: OverviewSection, choiceKey: string): Write<unknown, void, string> {
    const siblings = catalogueSiblings(section.catalog, choiceKey)
    const heldIn = (items: ProfileItem[]) =>
      siblings.flatMap((key) => items.filter((item) => item.choiceKey === key))
    const held = heldIn(shown())
    const isChoosing = held.length === 0

    async function choose() {
      const item = await api.addProfileItem(personId, { sectionKey, choiceKey })
      const dropped = choicesDroppedBy(section, choiceKey)
      await show((items) => items.filter((one) => !dropped.some((key) => key === one.choiceKey)))
      await put(item)
    }
    async function release() {
      for (const { id } of held) await drop(id)
    }
    return write(
      choiceKey,
      // Somebody else was quicker: the next read shows what they chose.
      () => (isChoosing ? choose() : release()).catch(unless(409)),
      (items) => heldIn(items).length > 0 === isChoosing,
    )
  }

  const reword = async (item: ProfileItem, words: Words) => {
    const { label, value } = words
    await put(await api.updateProfileItem(item.id, label === item.label ? { value } : words))
  }

  /**
   * The service cannot tell a repetition from a new fact, and a request that was given up may still
   * arrive. So a form that is saved again first looks for what it has sent, and sends nothing blind.
   */
  function beginAdding(): SaveWords {
    const sent: Words[] = []
    let older: string[] = []
    let isCorrection = false
    const isNew = ({ id, choiceKey }: ProfileItem) => !choiceKey && !older.includes(id)

    async function add(words: Words): Promise<void> {
      if (sent.length === 0) older = shown().map(({ id }) => id)
      const items = sent.length === 0 ? [] : await readTruth()
      // Words that go on from those sent complete that item. Others must not overwrite it.
      const arrived = items.find(
        (item) =>
          isNew(item) && sent.some((one) => says(item, one)) && words.value.startsWith(item.value),
      )
      if (arrived && says(arrived, words)) return
      sent.push(words)
      isCorrection = arrived !== undefined
      if (arrived) return reword(arrived, words)
      await put(await api.addProfileItem(personId, { sectionKey, ...words }))
      await dropEchoes(words).catch(() => {})
    }
    /** Deletes copies: a browser repeats by itself what it sent over a connection that was cut. */
    async function dropEchoes(words: Words): Promise<void> {
      const [, ...echoes] = (await queryFn()).filter((item) => isNew(item) && says(item, words))
      for (const { id } of echoes) await drop(id)
    }
    return (words) => ({
      ...write(
        words,
        () => add(words),
        (stored) => stored.some((item) => isNew(item) && says(item, words)),
      ),
      // A correction adds nothing: an older one that lands after it takes the place of its words.
      get adds() {
        return !isCorrection
      },
    })
  }

  /**
   * Changes the item as it is by now: the other parent may have corrected it since the form was opened, and
   * an edit that is sent twice would stand twice in the history.
   */
  function beginEditing(item: ProfileItem): SaveWords {
    return (typed) => {
      let words = typed
      async function edit(): Promise<void> {
        const items = await readTruth().catch(shown)
        const current = items.find(({ id }) => id === item.id) ?? item
        words = laidOver(current, item, typed)
        if (!says(current, words)) await reword(current, words)
      }
      return write(typed, edit, (items) =>
        items.some((one) => one.id === item.id && says(one, words)),
      )
    }
  }

  return {
    /** Not kept: a list from an earlier visit would pass for the truth when its read fails. */
    read: { ...AT_ONCE, gcTime: 0, queryKey, queryFn },
    toggle,
    beginAdding,
    beginEditing,
    remove: (id: string) =>
      write(
        id,
        () => drop(id),
        (items) => !items.some((item) => item.id === id),
      ),
  }
}

export type SectionItems = ReturnType<typeof createSectionItems>
