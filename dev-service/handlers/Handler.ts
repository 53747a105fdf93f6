import type { RequestKey } from 'corvane-interface';
import type { ServiceResponseBody } from 'corvane-request-routes';
import { z } from 'zod';
import type { Parameters } from '../http/ServiceRequest.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import type { ServiceContext } from '../ServiceContext.ts';

/** The caller's mailbox and the state of the service. */
export interface Call extends ServiceContext {
  mailbox: Mailbox;
  accessToken?: string;
}

/** Handles one request key and returns the body of the response. */
export interface Handler<Body = unknown> {
  (parameters: Parameters, call: Call): Body | Promise<Body>;
  /** Set when several stores share the handler's path. */
  storageType?: string;
}

/** The handlers of one area, each checked against the contract of its key. */
export type Handlers = { [Key in RequestKey]?: Handler<ServiceResponseBody<Key>> };

/** Creates a handler that rejects parameters of any other shape. */
export function handler<Shape extends z.ZodRawShape, Body>(
  shape: Shape,
  handle: (parameters: z.output<z.ZodObject<Shape>>, call: Call) => Body | Promise<Body>,
): Handler<Body> {
  const schema = z.object(shape);
  return (parameters, call) => handle(schema.parse(parameters), call);
}

/** Creates a handler for one store of the `mms/` paths, which `storageType` selects. */
export function storeHandler<Shape extends z.ZodRawShape, Body>(
  storageType: string,
  shape: Shape,
  handle: (parameters: z.output<z.ZodObject<Shape>>, call: Call) => Body | Promise<Body>,
): Handler<Body> {
  return Object.assign(handler(shape, handle), { storageType });
}

/** A value that is sent as a JSON string. */
export function jsonText<Schema extends z.ZodType>(schema: Schema) {
  return z
    .string()
    .transform((text, context): unknown => {
      try {
        return JSON.parse(text);
      } catch {
        context.addIssue({ code: 'custom', message: 'not JSON' });
        return z.NEVER;
      }
    })
    .pipe(schema);
}

/** A boolean, sent as a boolean, a number or a string. */
export const flag = z.union([z.boolean(), z.number().transform(Boolean), z.stringbool()]);

/** A number, or a numeric string. */
export const number = z.coerce.number();
