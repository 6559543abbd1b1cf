/*
 * Keeps what a family, a centre or the skills source says about a child, and serves it over HTTP.
 * A catalogue choice passes through `choose`, which clears away what contradicts it, while own
 * words go straight to `record` and can later be changed by `reword`, which files the old text as
 * a version. Suggestions wait in a table of their own until they are accepted as items or
 * declined. Routes look up the child or row through the store with the caller before they act on
 * it.
 */
import { Malformed, oneOf, optional, text } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { type Caller, route } from '../ground/router.ts'
import { choiceOf, contradict, SECTIONS, type Section } from './catalogue.ts'
import { BY_ID, byIdAndVerb, conflict, createJourneyStore } from './store.ts'

export interface Words {
  sectionKey: string
  label: string
  value: string
}

interface Item extends Words {
  id: string
  personId: string
  /**
   * Null marks own words, the only items that `reword` accepts.
   */
  choiceKey: string | null
  /**
   * When the present wording began, not when the item was first added: `reword` moves it forward.
   */
  effectiveFrom: string
  source: 'family' | 'center' | 'skills'
  /**
   * Whoever wrote the present wording; `reword` replaces it.
   */
  authorUid: string
}

type Suggestion = Words & { id: string; personId: string }

const sectionKey = oneOf(...SECTIONS.map(({ key }) => key))

/** Half an emoji is refused, as by any service that keeps its texts as UTF-8. */
const label = text(/^(?=.*\S)\P{Surrogate}{1,500}$/su, 'must be 1 to 500 whole characters')

/** The facts of a profile: choices from the catalogue, own words with their past, and suggestions. */
export function createItems(ground: Ground) {
  const { db, accounts } = ground
  const store = createJourneyStore(ground)

  // `personId` is left out and `authorUid` moves into `provenance`. If the author's account is not
  // found, `authorDisplay` is null but `authorRef` still names them. Items from `skills` show the
  // role `guardian`, as those of the family do.
  function describe({ personId, authorUid, ...item }: Item) {
    const author = accounts.find(authorUid)
    const role = item.source === 'center' ? author?.profession : 'guardian'
    const authorDisplay = author ? { name: author.displayName, role } : null
    return {
      ...item,
      provenance: { recordedAt: item.effectiveFrom, authorRef: authorUid, authorDisplay },
    }
  }

  const rowsOf = (personId: string, key: string) =>
    store.all<Item>('profileItems', personId).filter((item) => item.sectionKey === key)

  const itemsOf = (personId: string, key: string) => rowsOf(personId, key).map(describe)

  /** Asks nothing of the catalogue: what was chosen long ago may have left it since. */
  function record(
    personId: string,
    authorUid: string,
    fact: Words | { sectionKey: string; choiceKey: string },
    source: Item['source'] = 'family',
  ): Item {
    // Both kinds of fact share one table, so a choice uses its key as its label.
    const content =
      'choiceKey' in fact
        ? { ...fact, label: fact.choiceKey, value: '' }
        : { ...fact, choiceKey: null }
    const effectiveFrom = store.now()
    return store.add('profileItems', { ...content, personId, authorUid, source, effectiveFrom })
  }

  // The versions go too, since they are reached only through the item's id.
  function remove(id: string): void {
    store.remove('profileItems', id)
    db.run('DELETE FROM profileItemVersions WHERE itemId = ?', id)
  }

  // All refusals come before the first removal, so a refused choice leaves the profile as it was.
  // With `eats_alone` held, choosing `eats_with_help` removes the former and records the latter.
  function choose(personId: string, uid: string, section: Section, key: string): Item {
    const choice = choiceOf(section, key)
    if (!choice) throw new Malformed('choiceKey', 'is not in the catalogue of this section')
    if (choice.retired) throw conflict('CHOICE_RETIRED', 'This is not offered any more')
    // Held keys are resolved through merges as well. Own words, and keys that the catalogue no
    // longer has, drop out here and so are never displaced.
    const held = rowsOf(personId, section.key).flatMap(({ id, choiceKey }) => {
      const other = choiceKey && choiceOf(section, choiceKey)
      return other ? [{ id, other }] : []
    })
    // Compares catalogue entries, not keys: whoever holds `epilepsy` already holds `seizures`. It
    // must precede the loop below, because two equal choices in an exclusive group would count as
    // a contradiction.
    if (held.some(({ other }) => other === choice)) {
      throw conflict('CHOICE_HELD', 'This is chosen already')
    }
    for (const { id, other } of held) if (contradict(section, choice, other)) remove(id)
    // Stores the resolved key, so a request for `epilepsy` is recorded as `seizures`.
    return record(personId, uid, { sectionKey: section.key, choiceKey: choice.key })
  }

  function reword(item: Item, authorUid: string, words: { value: string; label?: string }): Item {
    if (item.choiceKey) throw new Malformed('path.id', 'must name own words, not a choice')
    const now = store.now()
    // The old wording is filed before the row changes. It ends at the same `now` at which the new
    // one begins, which leaves no gap in the history.
    db.put('profileItemVersions', {
      itemId: item.id,
      label: item.label,
      value: item.value,
      effectiveFrom: item.effectiveFrom,
      effectiveTo: now,
      recordedBy: accounts.find(item.authorUid)?.displayName,
    })
    // The words now belong to whoever changed them: an item from a centre becomes one of the
    // family, and `describe` then gives its author as `guardian`.
    const changes = { ...words, authorUid, source: 'family', effectiveFrom: now } as const
    return store.change('profileItems', item, changes)
  }

  const suggest = (personId: string, words: Words) =>
    store.add('factSuggestions', { ...words, personId }).id

  const suggestionsOf = (personId: string) =>
    store
      .all<Suggestion>('factSuggestions', personId)
      .map(({ personId, ...suggestion }) => ({ ...suggestion, entryId: null }))

  const own = (caller: Caller, id: string) => store.own<Item>(caller, 'profileItems', id)

  const routes = [
    route(
      'GET',
      '/v1/persons/:id/profile/:sectionKey/items',
      { bearer: true, params: { id: text(), sectionKey } },
      ({ caller, params }) => itemsOf(store.ownChild(caller, params.id).id, params.sectionKey),
    ),

    route(
      'POST',
      '/v1/persons/:id/profile-items',
      {
        ...BY_ID,
        body: {
          sectionKey,
          choiceKey: optional(text()),
          label: optional(label),
          value: optional(text()),
        },
      },
      ({ caller, params, body: { sectionKey, choiceKey, label, value } }) => {
        const { id } = store.ownChild(caller, params.id)
        const section = SECTIONS.find(({ key }) => key === sectionKey)
        // A choice must come alone. A `choiceKey` sent with a label or a value falls through to
        // the check below and is refused there.
        if (section && choiceKey && !label && !value) {
          return describe(choose(id, caller.uid, section, choiceKey))
        }
        if (choiceKey || !label || !value) {
          throw new Malformed('body', 'must hold either a choice, or a label and a value')
        }
        return describe(record(id, caller.uid, { sectionKey, label, value }))
      },
    ),

    route(
      'PATCH',
      '/v1/profile-items/:id',
      { ...BY_ID, body: { value: text(), label: optional(label) } },
      ({ caller, params, body }) => describe(reword(own(caller, params.id), caller.uid, body)),
    ),

    route('DELETE', '/v1/profile-items/:id', BY_ID, ({ caller, params }) =>
      remove(own(caller, params.id).id),
    ),

    route('GET', '/v1/profile-items/:id/history', BY_ID, ({ caller, params }) => ({
      current: describe(own(caller, params.id)),
      previous: db.all(
        `SELECT label, value, effectiveFrom, effectiveTo, recordedBy FROM profileItemVersions
         WHERE itemId = ? ORDER BY rowid DESC`,
        params.id,
      ),
    })),

    route('GET', '/v1/persons/:id/fact-suggestions', BY_ID, ({ caller, params }) =>
      suggestionsOf(store.ownChild(caller, params.id).id),
    ),

    route(
      'POST',
      '/v1/fact-suggestions/:act',
      byIdAndVerb('accept', 'decline'),
      ({ caller, params: { act } }) => {
        // `act` holds the id and then the verb. `words` keeps the section, label and value,
        // without the suggestion's own id, so that an accepted item gets its own.
        const { id, personId, ...words } = store.own<Suggestion>(caller, 'factSuggestions', act[0])
        store.remove('factSuggestions', id)
        // Either verb uses the suggestion up. An accepted one becomes own words of the family,
        // with the caller as author.
        if (act[1] === 'accept') record(personId, caller.uid, words)
      },
    ),
  ]

  return { routes, itemsOf, suggestionsOf, record, remove, reword, suggest }
}
