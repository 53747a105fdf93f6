import { Core, type LogOptions } from '../core/Core.ts';
import type { Fields } from '../core/values.ts';
import { pageGlobals, type RecordArguments } from './pageGlobals.ts';

const queueLimit = 500;

/** The site tag and the page tag that the analytics service has given to the page, if any. */
export function getZPTAB(): readonly string[] {
  const known = pageGlobals.Wendrel?.zpt_ab;
  if (known) return known;
  const tag = ['zpt-id', 'data-zpt']
    .map((name) => document.querySelector<HTMLMetaElement>(`meta[name="${name}"]`)?.content)
    .find((content) => content !== undefined);
  if (tag?.includes('.')) return tag.split('.');
  const pageTag = document.body.getAttribute('data-zpt');
  return tag && pageTag ? [tag, pageTag] : [];
}

/** The replay recording that is running. */
export function vintor(): { appKey: string; recordingId: string } | undefined {
  try {
    const [context] = Object.values(pageGlobals.Vintor?.global?.recordingContexts ?? {});
    const { appKey, recordingId, isRecording } = context ?? {};
    return appKey && recordingId && isRecording ? { appKey, recordingId } : undefined;
  } catch {
    return undefined;
  }
}

/**
 * The page's tracker. It sends through the recorder script of the analytics service, and keeps
 * batches until that script has loaded and the page is online.
 */
export class ORVIK extends Core {
  readonly _offlineQueue: string[] = [];
  readonly #logKey: string;
  #isEnding = false;

  constructor(config: Fields, logKey: string) {
    super(config);
    this.#logKey = logKey;
    const [siteTag, pageTag] = getZPTAB();
    if (siteTag) this.setConfig({ zpt_a: siteTag, zpt_b: pageTag });
    addEventListener('online', () => {
      for (const text of this._offlineQueue.splice(0)) this.send(text);
    });
    // The merge timer of a page that is being left never fires.
    addEventListener('pagehide', () => this._sendAll());
  }

  override log(type: string, data?: Fields, options?: LogOptions): void {
    this.#refreshContext();
    super.log(type, data, options);
  }

  /** Returns the batches that were not sent, for a process that outlives the page. */
  takeUnsent(): string[] {
    this.#isEnding = true;
    this._sendAll();
    this.#isEnding = false;
    const queue = pageGlobals.Wendrel_queue?.splice(0) ?? [];
    return [...queue.map(({ arguments: [, , text] }) => text), ...this._offlineQueue.splice(0)];
  }

  send(text: string): void {
    if (!navigator.onLine || this.#isEnding) {
      if (this._offlineQueue.length > queueLimit) this._offlineQueue.shift();
      this._offlineQueue.push(text);
      return;
    }
    const args: RecordArguments = [this.#logKey, 'EXP', text, 'POST'];
    const { Wendrel } = pageGlobals;
    if (Wendrel?.record) {
      try {
        Wendrel.record(...args);
      } catch (error) {
        console.warn('[ORVIK] send fail', error);
      }
      this.debug('[ORVIK] send', args);
      return;
    }
    pageGlobals.Wendrel_queue ??= [];
    const queue = pageGlobals.Wendrel_queue;
    // The script may never load.
    if (queue.length > queueLimit) queue.shift();
    queue.push({ action: 'Wendrel.record', arguments: args });
    console.warn('[ORVIK] 未监测到Trivo SDK');
  }

  /** Events carry the tags, the page and the recording of the moment they were logged in. */
  #refreshContext(): void {
    const [siteTag, pageTag] = pageGlobals.Wendrel?.zpt_ab ?? [];
    const recording = vintor();
    const context: Fields = {
      ...(siteTag && { zpt_a: siteTag }),
      ...(pageTag && { zpt_b: pageTag }),
      // Routes hold what the user searched for, and the page's query their account.
      origin_url: location.origin + location.pathname,
      ...(recording && { vintor_id: `${recording.appKey},${recording.recordingId}` }),
    };
    const changed = Object.entries(context).filter(([key, value]) => value !== this._config[key]);
    if (changed.length > 0) this.setConfig(Object.fromEntries(changed));
  }
}
