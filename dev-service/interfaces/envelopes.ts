import type { ServiceInterfaceName } from 'corvane-interface';
import { json, type ServiceAnswer } from '../http/ServiceAnswer.ts';
import type { ServiceRefusal } from '../ServiceRefusal.ts';

/** How one interface of the service wraps its answers and failures. */
export interface Envelope {
  answered(body: object): ServiceAnswer;
  notSignedIn(): ServiceAnswer;
  wrongParameters(reason: string): ServiceAnswer;
  refused(refusal: ServiceRefusal): ServiceAnswer;
  notAnswered(reason: string): ServiceAnswer;
}

/** The web-mail server: always HTTP status 200, with a status of its own in the body. */
const webMailEnvelope: Envelope = {
  answered: (body) => json({ ...body, status: 0 }),
  notSignedIn: () => json({ status: 1, msg: 'Please sign in again.' }),
  wrongParameters: (msg) => json({ status: 2, msg }),
  refused: ({ code, message }) => json({ status: 5, errorCode: code, errorMessage: message }),
  notAnswered: (msg) => json({ status: 3, msg }),
};

/** The API gateway: failures are HTTP statuses, with a detail code for what the service refuses. */
const gatewayEnvelope: Envelope = {
  answered: (body) => json(body),
  notSignedIn: () => json({ message: 'Please sign in again.' }, 401),
  wrongParameters: (developerMessage) => json({ developerMessage }, 400),
  refused: ({ code, message }) => json({ detailErrorCode: code, message }, 422),
  notAnswered: (developerMessage) => json({ developerMessage }, 501),
};

/** The API host itself: result codes of its own, "0" for success. */
const directEnvelope: Envelope = {
  answered: (body) => json({ ...body, code: '0' }),
  notSignedIn: () => json({ code: '401', message: 'Please sign in again.' }, 401),
  wrongParameters: (message) => json({ code: '2', message }),
  refused: ({ code, message }) => json({ code, message }),
  notAnswered: (message) => json({ code: '501', message }, 501),
};

/** The envelope of each interface. */
export const envelopes: Record<ServiceInterfaceName, Envelope> = {
  webmail: webMailEnvelope,
  gateway: gatewayEnvelope,
  direct: directEnvelope,
};
