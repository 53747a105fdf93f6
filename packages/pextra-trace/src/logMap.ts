/**
 * Assigns the named fields of each record type to numbered columns. The helper counts on from
 * `first` by position: `columns(3, 'action', 'actionType')` gives `{ action: 'p3', actionType:
 * 'p4' }`. The order of the names is therefore part of the format, and a name inserted in the
 * middle would shift all that follow. `removePrivateText` refers to some columns by number, such
 * as `p7` to `p9` for `params`, `response` and `header`, and has to change along with them.
 */
const columns = (first: number, ...names: string[]): Record<string, string> =>
  Object.fromEntries(names.map((name, index) => [name, `p${first + index}`]));

/** The columns in which each type of record carries its own fields. */
export const logMap = {
  perf: columns(
    1,
    ...['fp', 'fcp', 'lcp', 'startTime', 'unloadEventStart', 'unloadEventEnd', 'redirectStart'],
    ...['redirectEnd', 'fetchStart', 'domainLookupStart', 'domainLookupEnd', 'connectStart'],
    ...['secureConnectionStart', 'connectEnd', 'requestStart', 'responseStart', 'responseEnd'],
    ...['domInteractive', 'domContentLoadedEventStart', 'domContentLoadedEventEnd', 'domComplete'],
    ...['loadEventStart', 'loadEventEnd'],
  ),
  error: columns(
    1,
    ...['file', 'lineno', 'colno', 'stack', 'errType', 'errCode', 'stack1', 'stack2', 'stack3'],
  ),
  api: columns(
    1,
    ...['api', 'success', 'httpCode', 'code', 'time', 'traceId', 'params', 'response', 'header'],
    ...['requestType', 'method'],
  ),
  event: columns(1, 'id', 'eventType', 'xpath', 'success', 'time'),
  form: columns(
    1,
    ...['formKey', 'feature', 'errors', 'status', 'fieldId', 'fieldLabel', 'url', 'submitCount'],
    ...['totalTime', 'pureTime', 'leaveTime', 'leaveCount', 'idleTime', 'idleCount', 'uuid'],
    'comps',
  ),
  speed: columns(1, 't1', 't2', 't3', 't4', 't5', 't6', 't7', 't8', 't9', 't10'),
  calc: columns(1, 'method', 'key', 'value'),
  action: columns(3, 'action', 'actionType', 'result', 'actionCode', 'description', 'duration'),
} satisfies Record<string, Record<string, string>>;

export default logMap;
