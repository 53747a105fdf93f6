import { PassThrough } from 'node:stream';
import { setTimeout as wait } from 'node:timers/promises';
import type { AnswerFrame } from 'corvane-interface';
import type { ServiceResponse } from '../http/ServiceResponse.ts';
import type { AnswerPlan } from './nextAnswer.ts';

/** A model thinks, then writes some twenty letters at a time, wherever that cuts a word. */
const firstPauseMs = 250;
const pieceLength = 21;
const pieceMs = 45;
const longestDurationMs = 4000;
const hangUpPauseMs = 500;

let runningCount = 0;

/** How many answers are being sent, also to clients that have stopped listening. */
export const countRunningAnswers = () => runningCount;

/** Sends an answer piece by piece, as server-sent events that each hold all of it so far. */
export function streamAnswer(answer: string, plan: AnswerPlan): ServiceResponse {
  const body = new PassThrough();
  runningCount += 1;
  body.once('close', () => {
    runningCount -= 1;
  });
  void sendFrames(body, plan.content ?? answer, plan);
  return { headers: { 'content-type': 'text/event-stream' }, body };
}

async function sendFrames(body: PassThrough, answer: string, plan: AnswerPlan) {
  const { fault, pieces = Math.max(2, Math.ceil(answer.length / pieceLength)) } = plan;
  const pauseMs = plan.pauseMs ?? Math.min(pieceMs, longestDurationMs / pieces);
  const send = (frame: AnswerFrame) =>
    body.writable && body.write(`data: ${JSON.stringify(frame)}\n\n`);
  const pause = (ms: number) => wait(ms, undefined, { ref: false });

  await pause(plan.pauseMs ?? firstPauseMs);
  for (let piece = 1; piece <= (fault ? Math.ceil(pieces / 2) : pieces); piece += 1) {
    if (!body.writable) return;
    const content = answer.slice(0, Math.ceil((answer.length * piece) / pieces));
    send({ success: true, data: { content, finished: !fault && piece === pieces } });
    await pause(pauseMs);
  }
  if (fault === 'stall') return;
  if (fault === 'hangUp') {
    // The end of a connection discards what its reader hasn't come to yet.
    await pause(hangUpPauseMs);
    return void body.destroy();
  }
  if (fault) {
    const message = 'The assistant is being updated. Please try again in a few minutes.';
    send({ success: false, code: 1007, message });
  }
  body.end();
}
