import { sharedEventIdPrefix } from 'corvane-interface';

/** Reduces the id of an event in a shared calendar to the id that its owner knows it by. */
export function stripShareIdPrefix(id: string): string {
  if (!id.startsWith(sharedEventIdPrefix)) return id;
  const rest = id.slice(sharedEventIdPrefix.length);
  const ownerLength = Number.parseInt(rest.slice(0, 3), 10);
  return Number.isNaN(ownerLength) ? id : rest.slice(3 + 1 + ownerLength + 1);
}
