import type { ServiceInterfaceName } from 'corvane-interface';
import { json, type ServiceResponse } from '../http/ServiceResponse.ts';

/** How one interface of the service wraps its responses and failures. */
export interface Envelope {
  success(body: unknown): ServiceResponse;
  notSignedIn(): ServiceResponse;
  wrongParameters(reason: string): ServiceResponse;
  refused(refusal: { code: string; message: string }): ServiceResponse;
  notImplemented(reason: string): ServiceResponse;
}

/** The web-mail server: always HTTP status 200, with a status of its own in the body. */
const webMailEnvelope: Envelope = {
  success: (body) => json(Object.assign({}, body, { status: 0 })),
  notSignedIn: () => json({ status: 1, msg: 'Please sign in again.' }),
  wrongParameters: (msg) => json({ status: 2, msg }),
  refused: ({ code, message }) => json({ status: 5, errorCode: code, errorMessage: message }),
  notImplemented: (msg) => json({ status: 3, msg }),
};

/** The API gateway: failures are HTTP statuses, with a detail code for what the service refuses. */
const gatewayEnvelope: Envelope = {
  success: (body) => json(body),
  notSignedIn: () => json({ message: 'Please sign in again.' }, 401),
  wrongParameters: (developerMessage) => json({ developerMessage }, 400),
  refused: ({ code, message }) => json({ detailErrorCode: code, message }, 422),
  notImplemented: (developerMessage) => json({ developerMessage }, 501),
};

/** The API host itself: result codes of its own, "0" for success. */
const directEnvelope: Envelope = {
  success: (body) => json(Object.assign({}, body, { code: '0' })),
  notSignedIn: () => json({ code: '401', message: 'Please sign in again.' }, 401),
  wrongParameters: (message) => json({ code: '2', message }),
  refused: ({ code, message }) => json({ code, message }),
  notImplemented: (message) => json({ code: '501', message }, 501),
};

/** The envelope of each interface. */
export const envelopes: Record<ServiceInterfaceName, Envelope> = {
  webmail: webMailEnvelope,
  gateway: gatewayEnvelope,
  direct: directEnvelope,
};
