/*
 * Runs the suggestion hooks inside a rendered probe component and checks the names they yield for
 * typed text. The first expectation of each test polls, because the data may not be there on the
 * first call.
 */
import { renderFeature } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import {
  type SuggestionQuery,
  useContactSuggestion,
  useMeetingRoomSuggestion,
} from './suggestionQueries.ts';

async function startQuery(useQuery: () => SuggestionQuery) {
  // Each render stores the newest callback here, so the returned function doesn't call an outdated
  // one.
  let query: SuggestionQuery | undefined;
  function Probe() {
    query = useQuery();
    return null;
  }
  await renderFeature(<Probe />);
  return async (keyword: string) =>
    (await query?.(keyword))?.map(({ recipients }) => recipients[0]?.displayName);
}

it('lists recent recipients and departments by command, and nothing by an unknown one', async () => {
  const findNames = await startQuery(() => useContactSuggestion({}));
  await expect.poll(async () => (await findNames('-p'))?.length).toBeGreaterThan(1);
  expect(await findNames('-d')).toContain('Finance');
  expect(await findNames('-x')).toEqual([]);
});

it('puts names that start with the text before those that contain it', async () => {
  const findNames = await startQuery(() => useContactSuggestion({ accountOnly: true }));
  // "Holm" starts with the text, while "Cho" only contains it.
  await expect.poll(() => findNames('ho')).toEqual(['Ingrid Holm', 'Wendy Cho']);
});

it('suggests rooms for no keyword, and searches them for any other', async () => {
  const findNames = await startQuery(useMeetingRoomSuggestion);
  await expect.poll(async () => (await findNames(''))?.length).toBeGreaterThan(1);
  const [name = ''] = (await findNames('')) ?? [];
  // Searching for a suggested room's own name must find that room alone.
  expect(await findNames(name)).toEqual([name]);
  expect(await findNames('Jonas')).toEqual([]);
});
