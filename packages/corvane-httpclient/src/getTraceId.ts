/** A new id under which the service's logs and the client's name the same request. */
export function getTraceId(): string {
  return crypto.randomUUID();
}
