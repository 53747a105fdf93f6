/*
 * Starts a request for generated text and joins two sources into one value: the stream, which
 * gives the answer received so far, and a text controller, which reveals it in steps. A change in
 * either calls publish, which merges both with the answer and error kept here. The feed counts as
 * generating until the stream has ended and the last letter is shown.
 */
import { type SseRequest, sseRequest } from 'corvane-component';
import type { BasicError } from 'corvane-err-utils';
import { streamPaths, type WritingCommand } from 'corvane-interface';
import { observable } from 'corvane-utils';
import type { WritingFeed, WritingFeedValue } from '#web/service/assistant/index.ts';
import { aiMessageHandler } from '../streams/aiMessageHandler.ts';
import { toAssistantHttpError } from '../streams/assistantErrors.ts';
import {
  createTextStreamController,
  type TextStreamOptions,
} from './createTextStreamController.ts';

/** The first words are there after the second step, and the screen changes 40 times a second. */
const pacing: TextStreamOptions = {
  defaultDelay: 4,
  minDelay: 24,
  maxDelay: 120,
  maxChangeRatio: 0.5,
};

export interface FeedConnection {
  apiHostPrefix: string;
  getHeaders: SseRequest<unknown>['getHeaders'];
  logger: SseRequest<unknown>['logger'];
}

/** Sends the command, and reveals the answer while it arrives. */
export function createWritingFeed(
  { displayPrompt, command }: { displayPrompt: string; command: WritingCommand },
  { apiHostPrefix, getHeaders, logger }: FeedConnection,
): WritingFeed {
  const typewriter = createTextStreamController(pacing);
  const source = sseRequest({
    url: apiHostPrefix + streamPaths.writing,
    payload: command,
    getHeaders,
    logger,
    onHttpError: toAssistantHttpError,
    messageHandler: aiMessageHandler,
  });
  const value = observable<WritingFeedValue>({
    displayPrompt,
    shownText: '',
    answer: '',
    isGenerating: true,
  });
  let answer = '';
  let error: BasicError | undefined;

  function publish() {
    const { content, isStreaming } = typewriter.getValue();
    const isGenerating = source.getValue().isLoading || isStreaming;
    const last = value.getValue();
    // Either source may report without a visible change, so subscribers are told only when one of
    // these four differs.
    if (
      last.shownText === content &&
      last.answer === answer &&
      last.isGenerating === isGenerating &&
      last.error === error
    )
      return;
    value.setValue({ displayPrompt, shownText: content, answer, isGenerating, error });
  }

  typewriter.subscribe(publish);
  source.subscribe(() => {
    const { result, isLoading } = source.getValue();
    if (result?.isOk()) {
      // A message without content keeps the answer so far, and one that repeats it does not start
      // the pacing again.
      const received = result.value.data?.content ?? answer;
      const isNew = received !== answer;
      answer = received;
      if (isNew) typewriter.startStreaming(received);
    } else if (result?.isErr()) {
      error = result.value;
      // Shows at once what had arrived before the failure.
      typewriter.stopStreaming();
    }
    // White space alone counts as no answer. A feed that was stopped or has failed already keeps
    // its own outcome.
    if (!isLoading && !isStopped && !error && answer.trim() === '') {
      error = { code: 'ai:empty-answer', reason: 'The assistant returned no text.' };
    }
    publish();
  });

  let isStopped = false;
  return {
    getValue: value.getValue,
    subscribe: value.subscribe,
    stop() {
      // Set before dispose, so that an end of loading caused by it is not taken for an empty
      // answer.
      isStopped = true;
      source.dispose();
      typewriter.stopStreaming();
    },
  };
}
