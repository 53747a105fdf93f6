import type { ReactNode } from 'react';
import type { FeedGenerator } from './aiPower.ts';

/** A request with which a compose window opens. */
export interface AssistantStart {
  feed: FeedGenerator;
  /** Lets the user write a prompt first. Otherwise the request starts at once. */
  needUserPrompt?: boolean;
  placeholder?: ReactNode;
  sceneIdentifier: 'reply';
}

const starts = new WeakMap<object, AssistantStart>();

/** Lets the assistant begin as soon as the editor of a compose model runs. */
export function startWithAssistant(composer: object, start: AssistantStart): void {
  starts.set(composer, start);
}

export const hasAssistantStart = (composer: object): boolean => starts.has(composer);

/** Returns the request only once. */
export function takeAssistantStart(composer: object): AssistantStart | undefined {
  const start = starts.get(composer);
  starts.delete(composer);
  return start;
}
