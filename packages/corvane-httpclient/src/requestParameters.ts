/** The parameter record of a request. */
export type RequestData = Readonly<Record<string, unknown>>;

/**
 * Writes a parameter record as query or form fields: absent values are left out, lists and records
 * travel as JSON text.
 */
export function toSearchParams(data: RequestData): URLSearchParams {
  const fields = new URLSearchParams();
  for (const [name, value] of Object.entries(data)) {
    if (value === undefined || value === null) continue;
    fields.append(name, typeof value === 'object' ? JSON.stringify(value) : String(value));
  }
  return fields;
}

/** Doesn't touch the class: Node would load all of `fetch` for it, which takes megabytes. */
export function isFormData(value: unknown): value is FormData {
  return Object.prototype.toString.call(value) === '[object FormData]';
}

/** The URL of an API path below its service's base; the path's leading slash says nothing. */
export function serviceUrl(apiPrefix: string, apiPath: string, query: RequestData = {}): string {
  const url = `${apiPrefix.replace(/\/+$/, '')}/${apiPath.replace(/^\/+/, '')}`;
  const fields = toSearchParams(query).toString();
  if (fields === '') return url;
  return `${url}${url.includes('?') ? '&' : '?'}${fields}`;
}
