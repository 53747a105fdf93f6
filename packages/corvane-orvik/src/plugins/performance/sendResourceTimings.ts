import type { Core } from '../../core/Core.ts';
import { toReportableUrl } from './toReportableUrl.ts';

const entryLimit = 200;
const uploadPath = '/logstores/orvik-resourcetiming/track';
/** The texts of an entry that say nothing about users or their mail. */
const sentTexts: ReadonlySet<string> = new Set([
  'entryType',
  'initiatorType',
  'nextHopProtocol',
  'renderBlockingStatus',
  'deliveryType',
]);

export interface ResourceTimingSettings {
  /** The log service's project, which takes the uploads. */
  plugin_perf_logServiceUrl?: string | undefined;
}

/** An entry's times and sizes, and the file that it is about. */
function toReportableEntry(entry: PerformanceEntry): Record<string, unknown> {
  const fields = Object.entries(entry.toJSON() as Record<string, unknown>);
  const sent = fields.filter(([key, value]) => typeof value === 'number' || sentTexts.has(key));
  return { name: toReportableUrl(entry.name), ...Object.fromEntries(sent) };
}

/** Uploads what the page loaded while a view took long. */
export function sendResourceTimings(
  tracker: Pick<Core, 'getConfig'>,
  { plugin_perf_logServiceUrl: serviceUrl }: ResourceTimingSettings,
  entries: readonly PerformanceEntry[] | undefined,
): void {
  const pid = tracker.getConfig('pid');
  const name = tracker.getConfig('pv_id');
  if (!serviceUrl || !entries?.length || !pid || !name) return;
  const warn = (error: unknown) => console.warn('[ORVIK] send resource timing failed', error);
  try {
    const resources = JSON.stringify(entries.slice(0, entryLimit).map(toReportableEntry));
    const log = { pid, name, resource: encodeURIComponent(resources) };
    const body = JSON.stringify({ __topic__: 'resourcetiming', __logs__: [log] });
    const headers = {
      'Content-Type': 'application/json',
      'x-log-apiversion': '0.6.0',
      'x-log-bodyrawsize': `${body.length}`,
    };
    const url = new URL(uploadPath, serviceUrl);
    fetch(url, { method: 'POST', headers, body, credentials: 'omit' }).catch(warn);
  } catch (error) {
    warn(error);
  }
}
