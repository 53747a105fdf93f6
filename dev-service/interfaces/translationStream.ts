/*
 * Checks the sign-in, the body and a possible `forbidden` fault first, while a status code can
 * still be chosen. It then returns an open stream that `sendFrames` fills in the background. The
 * remaining faults change what the stream carries or how it ends.
 */
import { PassThrough } from 'node:stream';
import { setTimeout as wait } from 'node:timers/promises';
import { streamPaths } from 'corvane-interface';
import { z } from 'zod';
import { json } from '../http/ServiceResponse.ts';
import { signedInMailbox } from '../ServiceContext.ts';
import { translate, translationFields } from '../translation/translate.ts';
import { type TranslationFault, takeTranslationFault } from '../translation/translationFault.ts';
import type { ServiceInterface } from './ServiceInterface.ts';

/**
 * At least one segment is required, so the division for the pause has no zero divisor.
 */
const translateRequest = z.object({
  ...translationFields,
  segments: z.array(z.object({ segmentId: z.string().min(1), contentHtml: z.string() })).min(1),
});

const segmentPauseMs = 30;
const longestDurationMs = 3000;
const hostileMarkup = `<img src="x" onerror="top.document.title='ran'"><script>top.document.title='ran'</script><style>*{display:none}</style>`;

/**
 * Last frames for the faults that end the stream with something other than plain completion, by
 * fault name.
 */
const endings = {
  brokenFrame: '{"segment":',
  gatewayError: JSON.stringify({
    detailErrorCode: 'translator.quotaExceeded',
    message: 'You have used up today’s translations.',
  }),
  incomplete: JSON.stringify({ completed: { error: { code: 'translator.busy' } } }),
};

/** Translates a mail segment by segment, as server-sent events. */
export const translationStream: ServiceInterface = (context) => [
  {
    method: 'POST',
    path: streamPaths.mailTranslation,
    async handle(request) {
      const mailbox = signedInMailbox(context, request);
      if (!mailbox) return json({ message: 'Please sign in again.' }, 401);
      const parsed = translateRequest.safeParse(await request.parameters());
      if (!parsed.success) return json({ developerMessage: parsed.error.message }, 400);
      // Taken only after the checks above, so a request they refuse leaves it alone.
      const fault = takeTranslationFault(mailbox);
      if (fault === 'forbidden') {
        const message = 'Translation is switched off for your account.';
        return json({ detailErrorCode: 'translator.forbidden', message }, 403);
      }
      const body = new PassThrough();
      // Not awaited, because the response has to go out while the frames are still being written.
      void sendFrames(body, parsed.data, fault);
      return { headers: { 'content-type': 'text/event-stream' }, body };
    },
  },
];

async function sendFrames(
  body: PassThrough,
  { segments, targetLanguage, isHtml }: z.infer<typeof translateRequest>,
  fault: Exclude<TranslationFault, 'forbidden'> | undefined,
) {
  // Writes nothing once the body is closed. The blank line ends each server-sent event.
  const send = (data: string) => body.writable && body.write(`data: ${data}\n\n`);
  const isWhole = fault === undefined || fault === 'hostileMarkup';
  // Ten segments wait 30 ms each; 200 segments wait 3000 / 200 = 15 ms, which keeps the total
  // pause at three seconds.
  const pauseMs = Math.min(segmentPauseMs, longestDurationMs / segments.length);

  send('{}');
  // A faulty stream stops after half the segments, rounded up: three of five, and one of one.
  for (const { segmentId, contentHtml } of isWhole
    ? segments
    : segments.slice(0, Math.ceil(segments.length / 2))) {
    if (!body.writable) return;
    const translatedHtml =
      translate(contentHtml, targetLanguage, isHtml) +
      (fault === 'hostileMarkup' ? hostileMarkup : '');
    send(JSON.stringify({ segment: { segmentId, translatedHtml } }));
    await wait(pauseMs, undefined, { ref: false });
  }
  // Leaves the body open, so the client gets neither a last frame nor an end.
  if (fault === 'stall') return;
  if (fault === 'hangUp') return void body.destroy();
  send(isWhole ? JSON.stringify({ completed: {} }) : endings[fault]);
  body.end();
}
