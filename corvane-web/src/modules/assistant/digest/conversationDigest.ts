import { type EitherResult, ok } from 'corvane-err-utils';
import type { ConversationDigest } from 'corvane-interface';
import { jsonParse } from 'corvane-spec';
import * as z from 'zod/mini';
import { type ObjectSchema, parsePartialJson, stripCodeBlockMarkers } from './partialJson.ts';

export type MailSummaryData = ConversationDigest;

const text = z.optional(z.string());
const digestShape = z.object({
  summary: text,
  conversations: z.array(z.object({ name: text, content: text })),
  todoItems: z.array(z.object({ content: text, dueDate: text })),
});
/** What the partial reader returns lacks what has not been written yet. */
const partialShape = z.partial(digestShape);

const whole = { type: 'string', behavior: { partial: false } } as const;
const growing = { type: 'string', behavior: { partial: true } } as const;
const listOf = (properties: ObjectSchema['properties']) =>
  ({
    type: 'array',
    behavior: { partial: true },
    items: { type: 'object', behavior: { partial: true }, properties },
  }) as const;

const digestSchema: ObjectSchema = {
  type: 'object',
  behavior: { partial: true },
  properties: {
    summary: growing,
    conversations: listOf({ name: whole, content: growing }),
    todoItems: listOf({ content: growing, dueDate: whole }),
  },
};

/** Drops an escape that is half written, which would show as a backslash for a moment. */
function withoutOpenEscape(document: string): string {
  const [code = ''] = /u[\da-f]{0,3}$/i.exec(document.slice(-4)) ?? [];
  const end = document.length - code.length;
  let start = end;
  while (document[start - 1] === '\\') start -= 1;
  const isOpen = (end - start) % 2 === 1;
  return isOpen ? document.slice(0, end - 1) : document;
}

const getEmptyDigest = (): MailSummaryData => ({ conversations: [], todoItems: [] });

/**
 * Returns the reader of one stream. It takes what the model has written so far, from the beginning,
 * and never fails: unreadable text is an empty digest.
 */
export function createConversationDigestMessageHandler() {
  return (message: string): EitherResult<MailSummaryData> => {
    const document = stripCodeBlockMarkers(message);
    if (document === '') return ok(getEmptyDigest());
    const json = jsonParse(document);
    const complete = json.isOk() ? digestShape.safeParse(json.value).data : undefined;
    if (complete) return ok(complete);
    const partial = partialShape.safeParse(
      parsePartialJson(withoutOpenEscape(document), digestSchema),
    ).data;
    if (!partial) return ok(getEmptyDigest());
    const { summary, conversations = [], todoItems = [] } = partial;
    return ok({ ...(summary && { summary }), conversations, todoItems });
  };
}
