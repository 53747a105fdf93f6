import type { RequestKey } from 'corvane-interface';
import { z } from 'zod';
import type { Parameters } from '../http/ServiceRequest.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import type { ServiceContext } from '../ServiceContext.ts';

/** Who asks, and what the service knows. */
export interface Call extends ServiceContext {
  mailbox: Mailbox;
}

/** What the service answers to one request key. */
export type Answer = (parameters: Parameters, call: Call) => object | Promise<object>;

/** The answers of one area; a key that no area answers gets the service's own error. */
export type Answers = Partial<Record<RequestKey, Answer>>;

/** Answers a request whose parameters have the given shape; any other shape is refused. */
export function answer<Shape extends z.ZodRawShape>(
  shape: Shape,
  give: (parameters: z.output<z.ZodObject<Shape>>, call: Call) => object | Promise<object>,
): Answer {
  const schema = z.object(shape);
  return (parameters, call) => give(schema.parse(parameters), call);
}

/** A value that travels as JSON text. */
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

/** A yes or no: a boolean, a number, or the text of either. */
export const flag = z.union([z.boolean(), z.number().transform(Boolean), z.stringbool()]);

/** A number, or the text of one. */
export const number = z.coerce.number();
