export type EmptyPayload = Record<string, never>;

/** A record of the service that an event passes on as it is. */
export type ServiceRecord = Readonly<Record<string, unknown>>;
