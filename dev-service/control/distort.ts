import type { ServiceResponse } from '../http/ServiceResponse.ts';

/** How other services write what this one sends, and what their records can lack. */
const changes = {
  /** Numbers come as text, and ids as numbers. */
  otherTypes(value: unknown) {
    if (typeof value === 'number') return `${value}`;
    return typeof value === 'string' && /^[1-9]\d{0,8}$/.test(value) ? Number(value) : value;
  },
  /** Null stands for whatever is empty. */
  nulls(value: unknown) {
    const isEmpty = !value || (Array.isArray(value) && value.length === 0);
    return isEmpty ? null : value;
  },
  /** Lists end with null, and with a record that lacks its id. */
  oddRecords(value: unknown) {
    if (!Array.isArray(value) || typeof value[0] !== 'object') return value;
    return 'id' in Object(value[0]) ? [...value, null, {}] : [...value, null];
  },
};

export type Distortion = keyof typeof changes;
export const distortions = Object.keys(changes) as [Distortion, ...Distortion[]];

/** Without these, no response says whether it is one. */
const statusFields = ['status', 'resultCode', 'code'];

/** Changes a JSON response. */
export function distort(distortion: Distortion, response: ServiceResponse): ServiceResponse {
  const { headers, body } = response;
  if (typeof body !== 'string' || !`${headers?.['content-type']}`.includes('json')) return response;
  const change = (name: string, value: unknown) =>
    name === '' || statusFields.includes(name) ? value : changes[distortion](value);
  return { ...response, body: JSON.stringify(JSON.parse(body), change) };
}
