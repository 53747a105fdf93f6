import { filterSurveyList } from './filterSurveyList.ts';
import { deleteRecord, getRecord, putRecord } from './surveyDatabase.ts';
import { XDomainStorage } from './XDomainStorage.ts';

/** The lists that outlive a page. */
export const XdomainStorageKeys = {
  /** Surveys that must not open before a date. */
  UnOpenSurvey: 'UnOpenSurvey',
  /** How many showings a survey has left before it rests. */
  SurveyShowTimes: 'SurveyShowTimes',
  /** How often users have been where a survey waits for them. */
  SurveyBehaviorInfo: 'SurveyBehaviorInfo',
  /** When surveys were shown. */
  SurveyShowRecords: 'SurveyShowRecords',
} as const;

/** The surveys that their author is trying out. */
export const PreviewDataKey = 'SurveyPreview';

const frameTimeoutMs = 1000;
const smallestQuota = 1_200_000_000;
const testKey = 'orvik-plugin-survey-test';
const toStoredName = (key: string) => `ylm-${key}`;

let frameStorage: XDomainStorage | undefined;
/** Set by the first failed write to the frame; the page then uses its own database alone. */
let xdomainFull = false;

/** Shares the lists with other pages through a storage frame, whose page is at this URL. */
export function connectStorageFrame(frameUrl: string): void {
  frameStorage ??= new XDomainStorage(frameUrl);
}

const withinLimit = <T>(work: Promise<T>): Promise<T | undefined> =>
  Promise.race([
    work,
    new Promise<undefined>((resolve) => setTimeout(() => resolve(undefined), frameTimeoutMs)),
  ]);

/** The frame's list; undefined without a response in time. */
async function readFrameList(key: string): Promise<unknown[] | undefined> {
  if (!frameStorage || xdomainFull) return undefined;
  try {
    const value = await withinLimit(frameStorage.getItem(key).then((stored) => ({ stored })));
    if (!value) return undefined;
    return Array.isArray(value.stored) ? value.stored : [];
  } catch {
    // A list that was never written is nothing that can be parsed.
    return [];
  }
}

async function writeFrameList(key: string, list: readonly unknown[]): Promise<void> {
  if (!frameStorage || xdomainFull) return;
  try {
    await withinLimit(frameStorage.setItem(key, list));
  } catch {
    xdomainFull = true;
  }
}

async function readOwnList(key: string): Promise<unknown[]> {
  try {
    const list = JSON.parse(String((await getRecord(toStoredName(key))) ?? '[]'));
    return Array.isArray(list) ? list : [];
  } catch {
    return [];
  }
}

const writeOwnList = (key: string, list: readonly unknown[]): Promise<void> =>
  putRecord(toStoredName(key), JSON.stringify(list));

/** Changes of one list run one after another, also those of other windows. */
const inTurn = <T>(key: string, work: () => Promise<T>): Promise<T> =>
  navigator.locks.request(`orvik-survey:${key}`, work);

export async function getXdomainStorage(key: string): Promise<unknown[]> {
  return (await readFrameList(key)) ?? [];
}

/** The stored list; an empty one if there is none. */
export async function getStorage(key: string): Promise<unknown[]> {
  const shared = await getXdomainStorage(key);
  return shared.length > 0 ? shared : readOwnList(key);
}

function reportFailure(): void {
  console.error('[ORVIK] plugin-survey', 'fail to write buffer');
}

export function setStorage(key: string, list: readonly unknown[]): void {
  inTurn(key, async () => {
    await Promise.all([writeOwnList(key, list), writeFrameList(key, list)]);
  }).catch(reportFailure);
}

/** Replaces a list by what `change` makes of it. Overlapping updates lose nothing. */
export async function updateStorage(
  key: string,
  change: (list: unknown[]) => unknown[],
): Promise<void> {
  await inTurn(key, async () => {
    const shared = await readFrameList(key);
    const list = change(shared?.length ? shared : await readOwnList(key));
    // A frame that didn't respond may hold more than this page knows.
    await Promise.all([writeOwnList(key, list), shared && writeFrameList(key, list)]);
  }).catch(reportFailure);
}

/** Removes what is stored about a project's surveys that no longer exist. */
export function clearStorage(surveys: readonly { id: unknown }[], pid: unknown): void {
  async function clear(
    read: Promise<unknown[] | undefined>,
    write: (list: unknown[]) => Promise<void>,
  ): Promise<void> {
    const list = await read;
    if (!list?.length) return;
    const before = JSON.stringify(list);
    const filtered = filterSurveyList(surveys, list, pid);
    if (JSON.stringify(filtered) !== before) await write(filtered);
  }
  for (const key of Object.values(XdomainStorageKeys)) {
    inTurn(key, async () => {
      await clear(readFrameList(key), (list) => writeFrameList(key, list));
      await clear(readOwnList(key), (list) => writeOwnList(key, list));
    }).catch(reportFailure);
  }
}

/** Moves the lists of earlier versions from the local storage to the database. */
export async function transferStorage(): Promise<void> {
  try {
    for (const key of Object.values(XdomainStorageKeys)) {
      const name = toStoredName(key);
      const list: unknown = JSON.parse(localStorage.getItem(name) ?? '[]');
      if (!Array.isArray(list) || list.length === 0) continue;
      await inTurn(key, () => writeOwnList(key, list));
      localStorage.removeItem(name);
    }
  } catch (error) {
    console.error('[ORVIK] plugin-survey', 'fail to transfer buffer into indexdb');
    throw error;
  }
}

/** Whether surveys must not open here, since what they remember could be lost. */
export async function openDisabled(): Promise<boolean> {
  try {
    localStorage.setItem(testKey, 'true');
    localStorage.removeItem(testKey);
  } catch {
    return true;
  }
  putRecord(testKey, true)
    .then(() => deleteRecord(testKey))
    .catch(reportFailure);
  try {
    const { quota } = await navigator.storage.estimate();
    return quota !== undefined && quota < smallestQuota;
  } catch {
    return false;
  }
}
