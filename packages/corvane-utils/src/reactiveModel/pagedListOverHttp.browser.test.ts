/*
 * Runs SimpleListReactiveModel against JSON pages fetched over HTTP. requestPage turns a response
 * into a ListPage whose loadMore fetches the page named by next, so the model can follow the chain
 * until a page names none. The second test holds page two back so that a reload overtakes it.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { expect, it } from 'vitest';
import { type ListPage, SimpleListReactiveModel } from './index.ts';

interface Outcome {
  total: number;
  data: string[];
  next?: string;
}

/** Queries the test's own web server for a page of the list. */
async function requestPage(name: string): Promise<EitherResult<ListPage<string>>> {
  const response = await fetch(new URL(`./fixtures/${name}`, import.meta.url));
  if (!response.ok) {
    return err({ code: GlobalErrCode.REQUEST_NOT_FOUND_ERROR, reason: response.statusText });
  }
  const { total, data, next }: Outcome = await response.json();
  return ok({ total, data, loadMore: next ? () => requestPage(next) : undefined });
}

it('loads three pages of a list', async () => {
  const model = new SimpleListReactiveModel({ getList: () => requestPage('page1.json') });
  const shownCounts: (number | undefined)[] = [];
  model.onUpdate(({ data }) => shownCounts.push(data?.length));
  await model.reload();
  await model.value.loadMore?.();
  await model.value.loadMore?.();
  // toEqual skips undefined properties, so the undefined loadMore of the last page needs no
  // mention.
  expect(model.value).toEqual({
    isLoading: false,
    total: 6,
    data: ['mail 1', 'mail 2', 'mail 3', 'mail 4', 'mail 5', 'mail 6'],
  });
  // The undefined comes from reload, which clears the items first; loading a further page
  // announces no such state.
  expect(shownCounts).toEqual([undefined, 2, 4, 6]);
});

it('holds exactly the first page after a reload during the second', async () => {
  const firstPageIsBack = Promise.withResolvers<void>();
  const model = new SimpleListReactiveModel({
    getList: async () => {
      const page = await requestPage('page1.json');
      return page.applyOnOk((first) => ({
        ...first,
        loadMore: async () => {
          const second = await requestPage('page2.json');
          await firstPageIsBack.promise;
          return second;
        },
      }));
    },
  });
  await model.reload();
  // Not awaited here: this page is held until firstPageIsBack resolves, which happens only after
  // the reload below.
  const secondPage = model.value.loadMore?.();
  await model.reload();
  firstPageIsBack.resolve();
  await secondPage;
  expect(model.value).toMatchObject({ isLoading: false, data: ['mail 1', 'mail 2'], total: 6 });
});
