import type { BasicError } from 'corvane-err-utils';
import type { ReadonlyObservable } from 'corvane-utils';
import type { ComponentType } from 'react';

export interface WritingFeedValue {
  /** What was requested, as the user reads it. */
  displayPrompt: string;
  /** The part of the answer that is on screen so far, in Markdown. */
  shownText: string;
  /** All that has arrived, in Markdown: this is what gets inserted or sent. */
  answer: string;
  /** True until the whole answer is on screen, or the feed has failed or been stopped. */
  isGenerating: boolean;
  /** What has arrived before the failure stays in `answer`. */
  error?: BasicError;
}

/** One request to the writing assistant and its growing answer. */
export interface WritingFeed extends ReadonlyObservable<WritingFeedValue> {
  /** Cancels the request, and shows what has arrived. Does nothing once the answer is complete. */
  stop(): void;
}

/** The mail that a request is about. */
export interface FeedMail {
  mailId?: string;
  subject?: string;
  /** Plain text or Markdown. */
  body?: string;
  from?: { name?: string };
  currentUser?: { name?: string };
}

/** Starts a request at each call. */
export type FeedGenerator = (request: { mail?: FeedMail; prompt: string }) => WritingFeed;

export interface PromptTemplate {
  name: string;
  /** Text with labels to fill in, such as `Invite [whom{the team, a customer}] to a meeting`. */
  template: string;
}

export interface RewriteOption {
  title: string;
  icon?: ComponentType<{ size?: number }>;
  /** Makes this a group. */
  items?: readonly RewriteOption[];
  /** Rewrites the mail's `body`; the prompt is not used. */
  generate: FeedGenerator;
}

export interface ReplyOption {
  title: string;
  key: string;
  /** Otherwise the request starts at once, with an empty prompt that can't be edited. */
  needUserPrompt: boolean;
  generate: FeedGenerator;
}

/** An option for a caller that has the mail's text at hand. */
export interface ReplyTextOption extends ReplyOption {
  /** Explains the option. */
  tip: string;
  /** Of the prompt input. */
  placeholder: string;
}

/** What the assistant can write for the account. */
export interface AiPower {
  compose: FeedGenerator;
  /** Shown in turn as the placeholder of the prompt input for a new mail. */
  composePromptExamples: readonly string[];
  composePromptTemplates: readonly PromptTemplate[];
  rewriteOptions: readonly RewriteOption[];
  /** They pass the mail's subject and body to the service. */
  replyOptions: readonly ReplyTextOption[];
  /** They pass the mail's id, and the service reads the mail itself. */
  mailReplyOptions: readonly ReplyOption[];
}
