import type { ContractKey } from 'corvane-request-routes';
import { internalLinkPathPrefix } from 'corvane-request-routes/node';
import { resolveAttachmentDownloadUrl, serializeQuery } from 'corvane-utils';
import {
  isDownloadAttachmentSchemeUri,
  mailAttachmentDownloadProtocol,
  parseDownloadAttachmentSchemeUri,
} from '#common/customProtocol/index.ts';
import {
  isSignedAttachmentUri,
  releaseFileUrl,
  signOwnFileUrl,
  startsFileUrl,
} from '../attachment/index.ts';
import {
  changeApartFromEmbeddedFiles,
  mayNameFile,
  rewriteImageSources,
} from '../mailConversion/index.ts';

const includesAllResources = { includesAllResources: true };

/** Mail embeds its pictures by itself. For an event, the service copies them. */
const copiesPictures = (key: ContractKey) => key === 'CalendarSaveCalendarEvent';

/** Only for an event, these change on the way out. Most replies have some, and take long to parse. */
const attachmentUriStart = new RegExp(`${mailAttachmentDownloadProtocol}//\\w+`, 'g');

/** Only these hold nothing but what the user or the organisation has written. */
const isOwnText = (key: ContractKey) => /Signature/.test(key);

/** Organisers choose the ids of events, so one can be that of the reader's mail. */
const isEvent = (key: ContractKey) => /^Calendar/.test(key);

type ChangeHtml = (html: string, ids: ReadonlySet<string>) => string;

/** What has nothing to change stays the same object. */
function mapFields<T extends object>(record: T, map: (field: unknown) => unknown): T {
  const changes = Object.entries(record).flatMap(([name, field]) => {
    const changed = map(field);
    return changed === field ? [] : [[name, changed] as const];
  });
  if (changes.length === 0) return record;
  const copy: T = Array.isArray(record) ? Object.assign([], record) : { ...record };
  return Object.assign(copy, Object.fromEntries(changes));
}

/** Changes all HTML in a value. `ids` are those of the records around it. */
function mapHtml<T>(value: T, change: ChangeHtml, ids?: ReadonlySet<string>, isInMail?: boolean): T;
function mapHtml(
  value: unknown,
  change: ChangeHtml,
  ids: ReadonlySet<string> = new Set(),
  isInMail = false,
) {
  if (typeof value === 'string') {
    return changeApartFromEmbeddedFiles(value, (text) =>
      text.includes('<') && mayNameFile(text) ? change(text, ids) : text,
    );
  }
  const isRecord = Object.prototype.toString.call(value) === '[object Object]';
  if (!isRecord && !Array.isArray(value)) return value;
  const record = value as Record<string, unknown>;
  // An occurrence shows the files of its series. Within a mail, the sender can have chosen the ids.
  const given = isInMail ? [record.mailId] : [record.mailId, record.id, record.primaryId];
  const own = given.filter((id) => typeof id === 'string');
  const allIds = own.length > 0 ? new Set([...ids, ...own]) : ids;
  const isMail = isInMail || typeof record.mailId === 'string';
  return mapFields(record, (field) => mapHtml(field, change, allIds, isMail));
}

/**
 * The same for a parameter of a request, which can hold a record as JSON. Nothing deeper does: others
 * could write a text that is harmless as JSON, but not as the HTML that it is taken for.
 */
function mapParameter(parameter: unknown, change: ChangeHtml): unknown {
  if (typeof parameter !== 'string') return mapHtml(parameter, change);
  return changeApartFromEmbeddedFiles(parameter, (text) => {
    const record = /^\s*[[{]/.test(text) ? parseJson(text) : undefined;
    if (!record) return mapHtml(text, change);
    const changed = mapHtml(record, change);
    return changed === record ? text : JSON.stringify(changed);
  });
}

function parseJson(text: string): object | undefined {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/**
 * Lets a request name files of the mailbox only by URLs that this client has signed, and by uploads:
 * the service attaches what HTML names, and others may have written a part of it.
 */
export function releaseFiles<T extends object>(
  accountId: string,
  key: ContractKey,
  parameters: T,
): T {
  function releaseUri(uri: string): string {
    const parsed = parseDownloadAttachmentSchemeUri(uri);
    if (parsed.isErr() || !isSignedAttachmentUri(uri, parsed.value)) return '';
    const { mailId: objectId, attachmentId, name: fileName } = parsed.value;
    if (parsed.value.accountId !== accountId) return '';
    return resolveAttachmentDownloadUrl({
      attachment: { objectType: 'mail', objectId, attachmentId, fileName, owner: accountId },
      apiHostPrefix: '',
      internalLinkPathPrefix,
      paramsSerializer: serializeQuery,
    });
  }

  const release = (url: string, isPart?: boolean) => {
    if (isDownloadAttachmentSchemeUri(url)) return copiesPictures(key) ? releaseUri(url) : url;
    if (isPart) return startsFileUrl(url) ? '' : undefined;
    return releaseFileUrl(url, accountId);
  };
  const releaseHtml = (html: string) => {
    const changeable = copiesPictures(key) ? html : html.replaceAll(attachmentUriStart, '');
    return mayNameFile(changeable)
      ? rewriteImageSources(html, release, includesAllResources)
      : html;
  };
  return mapFields(parameters, (parameter) => mapParameter(parameter, releaseHtml));
}

/** Signs the files that the texts of a response own, and drops the URLs of all others. */
export const signOwnFiles = <T>(accountId: string, key: ContractKey, response: T): T =>
  mapHtml(response, (html, ids) => {
    const owner = { accountId, ids: isOwnText(key) ? undefined : ids, isEvent: isEvent(key) };
    return rewriteImageSources(html, (url) => signOwnFileUrl(url, owner), includesAllResources);
  });
