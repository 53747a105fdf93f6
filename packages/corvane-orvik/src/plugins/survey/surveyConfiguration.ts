/*
 * Fetches a project's survey list, or the draft of one survey, as JSON from below configUrl. Both
 * exported functions read through fetchConfiguration, which turns failures into undefined, and
 * pick the rows out with getData. Rows are checked only for being field objects; their fields are
 * taken as they come.
 */
import { isFields } from '../../core/values.ts';
import { parseSecureUrl } from './parseSecureUrl.ts';
import type { FormSchema, FrequencySettings, Survey, SurveyConfig, SurveyId } from './types.ts';

const timeoutMs = 15_000;

/** Reads a file of the configuration store; undefined if that fails. */
async function fetchConfiguration(
  { configUrl = '', pid = '' }: SurveyConfig,
  file: string,
): Promise<Record<string, unknown> | undefined> {
  // Each part is encoded by itself, so a slash in an id can't add a path segment: 'a/b' becomes
  // 'a%2Fb'.
  const path = `orvik-config/${encodeURIComponent(pid)}/qnrForm/${encodeURIComponent(file)}`;
  const url = configUrl && parseSecureUrl(`${configUrl}/${path}`);
  if (!url) return undefined;
  try {
    // The signal also covers reading the body, so a response that stalls halfway ends in the
    // catch.
    const signal = AbortSignal.timeout(timeoutMs);
    const response = await fetch(url, { credentials: 'omit', signal });
    const document: unknown = await response.json();
    return isFields(document) ? document : undefined;
  } catch {
    return undefined;
  }
}

/**
 * Accepts two layouts: `data` wins if it holds a rows array, otherwise `content` is used. The
 * empty object lets callers destructure without a check.
 */
function getData({ data, content }: Record<string, unknown>): Record<string, unknown> {
  if (isFields(data) && Array.isArray(data.rows)) return data;
  return isFields(content) ? content : {};
}

/** The surveys of a project; undefined if they can't be fetched. */
export async function fetchSurveys(
  config: SurveyConfig,
): Promise<{ surveys: Survey[]; frequency: FrequencySettings } | undefined> {
  const document = await fetchConfiguration(config, 'list.json');
  if (document?.success !== true) return undefined;
  const { rows, frequencyList } = getData(document);
  // A successful document without rows gives an empty list, which callers can tell from the
  // undefined of a failed fetch.
  const surveys = Array.isArray(rows) ? rows.filter(isFields) : [];
  return {
    surveys: surveys as unknown as Survey[],
    frequency: Array.isArray(frequencyList) ? { frequencyList } : {},
  };
}

/** The unpublished state of a survey, for its preview. */
export async function fetchDraft(config: SurveyConfig, id: SurveyId): Promise<FormSchema | null> {
  const document = await fetchConfiguration(config, `${id}_draft.json`);
  if (!document) return null;
  if (document.success !== true) {
    console.error('[ORVIK] plugin-survey', 'draft config file not found');
    return null;
  }
  const { rows } = getData(document);
  const [row] = Array.isArray(rows) ? rows : [];
  if (!isFields(row) || !isFields(row.draftSchema)) return null;
  // The order decides: an id in the draft replaces the row's, while `hide: false` comes last and
  // overrides a draft with hide set to true.
  return { id: row.id as SurveyId, ...row.draftSchema, hide: false };
}
