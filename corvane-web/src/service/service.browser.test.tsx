/*
 * Tests pictures, account resources and the search memory in a browser, since they depend on image
 * decoding, `fetch`, `localStorage` and frames. Spies and stored values are cleared after each
 * test, so the tests don't see each other's state. The last test loads the search module a second
 * time inside a frame, to tell what is stored from what is merely held in memory.
 */
import { GlobalErrCode } from 'corvane-err-utils';
import { afterEach, describe, expect, it, test, vi } from 'vitest';
import { webmailLocalStorageId } from '#web/utils/index.ts';
import {
  buildAvatarUrl,
  readResourceAsDataUrl,
  resolveAccountDomainConfigResources,
  resolveRemoteFileDataUrl,
} from './accountResources/index.ts';
import { assetsResolver, resolveFileTypeImageSrcPath } from './assets/index.ts';
import {
  createSearchKeywordFieldsStorage,
  isSearchHistoryItem,
  trimAndSortHistoryItems,
} from './search/index.ts';

afterEach(() => {
  vi.restoreAllMocks();
  localStorage.clear();
});

describe('pictures', () => {
  it('can be shown, also in a frame', async () => {
    const image = new Image();
    image.src = assetsResolver.resolve('image/loading.gif');
    // `decode` rejects when the picture can't be loaded, so a wrong path fails here and not at the
    // width.
    await image.decode();
    expect(image.naturalWidth).toBe(32);
    expect(image.src).toMatch(/^(https?|data):/);
    expect(assetsResolver.resolve('/image/loading.gif')).toBe(image.src);
  });

  // Upper case makes no difference, some types share a picture, and an unknown, empty or missing
  // type falls back to "other".
  test.each([
    ['PDF', 'pdf'],
    ['folder', 'folder'],
    ['docx', 'document'],
    ['exe', 'other'],
    ['', 'other'],
    [undefined, 'other'],
  ])('of the file type %s show %s', (fileType, picture) => {
    expect(resolveFileTypeImageSrcPath(fileType)).toBe(
      assetsResolver.resolve(`image/filetypes/${picture}.svg`),
    );
  });
});

describe('resources of an account', () => {
  it('are resolved against its own service; what makes no sense falls out', () => {
    const endpoint = { apiOrigin: 'https://mail.firm.example/' };
    // Varies the logo path alone; the blank image and the prompt show that other keys are handled
    // independently of it.
    const resolve = (pageLogoVersion5Path: string) => {
      const config = {
        pageLogoVersion5Path,
        blankImagePath: 'img/blank.png',
        pageLogoPrompt: 'Hi',
      };
      return resolveAccountDomainConfigResources(config, endpoint);
    };
    // Paths with and without a leading slash are resolved against the account's origin, while a
    // text such as the prompt stays as it is.
    expect(resolve('/logo.png').domainConfig).toEqual({
      pageLogoVersion5Path: 'https://mail.firm.example/logo.png',
      blankImagePath: 'https://mail.firm.example/img/blank.png',
      pageLogoPrompt: 'Hi',
    });
    expect(resolve('https://cdn.example/logo.png').domainConfig.pageLogoVersion5Path).toBe(
      'https://cdn.example/logo.png',
    );
    // A blank path counts as not set: it is kept unchanged and is not reported as invalid.
    expect(resolve('  ')).toMatchObject({
      domainConfig: { pageLogoVersion5Path: '  ' },
      invalidResourceKeys: [],
    });
    // A scheme without a host can't be parsed even with a base, so the key is reported and left
    // out of the config.
    const broken = resolve('https://');
    expect(broken.invalidResourceKeys).toEqual(['pageLogoVersion5Path']);
    expect(broken.domainConfig).not.toHaveProperty('pageLogoVersion5Path');
  });

  it('encodes every reserved character in an avatar URL', () => {
    const base = 'https://mail.firm.example/corvane/';
    // The apostrophe is the special case, because `encodeURIComponent` leaves it alone. A bare `+`
    // would be read as a space in a query.
    expect(
      buildAvatarUrl({ base, size: 48, email: "o'neil+hr@firm.example", shape: 'square' }),
    ).toBe(
      'https://mail.firm.example/corvane/attachment/downloadex?et=avatar' +
        '&ri=%2Fcorvane%2FinternalLinks%2FrefreshToken&sw=48&e=o%27neil%2Bhr%40firm.example&sp=sq',
    );
    // An empty `dataId` still gives its parameter, and so does a missing shape; a missing size or
    // email gives none.
    expect(buildAvatarUrl({ base, dataId: '' })).toMatch(/refreshToken&m=&sp=$/);
  });

  it('become data URLs, but never an error page, and never after the time is up', async () => {
    const picture = assetsResolver.resolve('image/success.svg');
    expect((await resolveRemoteFileDataUrl(picture)).value).toMatch(
      /^data:image\/svg\+xml;base64,/,
    );

    // `fetch` resolves for a 404 as well, so without a check of the status the text "Not found"
    // would become a data URL.
    vi.spyOn(window, 'fetch').mockResolvedValueOnce(new Response('Not found', { status: 404 }));
    expect(await resolveRemoteFileDataUrl('https://mail.firm.example/gone.png')).toMatchObject({
      value: { code: GlobalErrCode.RESOLVE_IMG_DATA_URL_LOAD_FAILED, httpStatus: 404 },
    });

    // This request stays open until its signal is aborted, and then rejects with the signal's
    // reason, as a real one does.
    vi.spyOn(window, 'fetch').mockImplementation(
      (_, options) =>
        new Promise((_resolve, reject) => {
          options?.signal?.addEventListener('abort', () => reject(options.signal?.reason));
        }),
    );
    // The caller's signal is never aborted, so the 5 ms limit is what ends the request, and the
    // error must be the timeout.
    const slow = readResourceAsDataUrl(picture, {
      signal: new AbortController().signal,
      timeoutMs: 5,
    });
    expect((await slow).value).toMatchObject({ code: GlobalErrCode.REQUEST_TIMEOUT });
  });
});

describe('search memory', () => {
  it('keeps the keyword fields of each user apart and survives what others stored there', () => {
    const storage = createSearchKeywordFieldsStorage({ appId: webmailLocalStorageId });
    const subjectOnly = { subject: true, body: false, attachment: false };
    const everything = { subject: true, body: true, attachment: true };
    storage.set('ann@firm.example', subjectOnly);
    // Without a user nothing may be stored, and reading without a user gives the default choice.
    storage.set(undefined, subjectOnly);
    expect(storage.get('ann@firm.example')).toEqual(subjectOnly);
    expect(storage.get('bob@firm.example')).toEqual(everything);
    expect(storage.get(undefined)).toEqual(everything);

    // Overwrites whatever keys the storage uses, so the test needn't know their names. The value
    // lacks two fields and has a number for the third, so reading returns the default.
    for (const key of Object.keys(localStorage)) localStorage.setItem(key, '{"subject":1}');
    expect(storage.get('ann@firm.example')).toEqual(everything);
  });

  it('trims the history type by type', () => {
    const text = (value: string) => ({ type: 'text' as const, value });
    const person = {
      type: 'people' as const,
      emails: ['a@b.c'],
      value: 'Ann',
      displayEmail: 'a@b.c',
    };
    const history = [text('1'), person, text('2'), text('3')];
    // `typeOrder` puts the person first although a text precedes it in the history. Of the three
    // texts the first two stay, and "3" exceeds the limit.
    expect(
      trimAndSortHistoryItems({ history, maxItemPerType: 2, typeOrder: ['people', 'text'] }),
    ).toEqual([person, text('1'), text('2')]);
    expect(history.every(isSearchHistoryItem)).toBe(true);
    // One item for each way to fail: no `value`, an address that isn't text, `null`, and something
    // that isn't an object.
    expect(
      [{ type: 'text' }, { ...person, emails: [1] }, null, 'text'].some(isSearchHistoryItem),
    ).toBe(false);
  });
});

/** Loads the memory of searches again, as a page does after a reload. */
async function reloadSearchModule(): Promise<typeof import('./search/index.ts')> {
  // A frame has its own module map, so the import runs the module afresh, while `localStorage` is
  // shared with this page.
  const frame = document.createElement('iframe');
  document.body.append(frame);
  // `eval` of the frame's window makes the import belong to the frame; an `import()` written here
  // would return the module already loaded.
  const load = frame.contentDocument?.defaultView?.eval('(url) => import(url)');
  // Made absolute here, so that the path is resolved from this file and not from the frame.
  return load(new URL('./search/index.ts', import.meta.url).href);
}

it('restores the value of each of two accounts after a reload', async () => {
  const options = { appId: webmailLocalStorageId };
  const storage = createSearchKeywordFieldsStorage(options);
  // The two choices differ from each other and from the default, so neither a mix-up nor a
  // fallback can pass unnoticed.
  const annsChoice = { subject: true, body: false, attachment: false };
  const bobsChoice = { subject: false, body: true, attachment: false };
  storage.set('ann@firm.example', annsChoice);
  storage.set('bob@firm.example', bobsChoice);

  // This instance has seen no `set`, so what it returns must come from `localStorage`.
  const reloaded = (await reloadSearchModule()).createSearchKeywordFieldsStorage(options);
  expect(reloaded.get('ann@firm.example')).toEqual(annsChoice);
  expect(reloaded.get('bob@firm.example')).toEqual(bobsChoice);
});
