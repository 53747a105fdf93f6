import { renderFeature } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { type SuggestionQuery, useMeetingRoomSuggestion } from './suggestionQueries.ts';

it('suggests rooms for no keyword, and searches them for any other', async () => {
  let query: SuggestionQuery | undefined;
  function Probe() {
    query = useMeetingRoomSuggestion();
    return null;
  }
  await renderFeature(<Probe />);
  const findNames = async (keyword: string) =>
    (await query?.(keyword))?.map(({ recipients }) => recipients[0]?.displayName);

  await expect.poll(async () => (await findNames(''))?.length).toBeGreaterThan(1);
  const [name = ''] = (await findNames('')) ?? [];
  expect(await findNames(name)).toEqual([name]);
  expect(await findNames('Jonas')).toEqual([]);
});
