import type { Value } from 'quintel-ostrand/model';
import type { ReactNode } from 'react';
import type { FeedGenerator, WritingFeed } from '#web/service/assistant/index.ts';

/** The part of a mail that a request is about. */
export interface AiReference {
  range: Range;
  /** The part's content as Markdown, with short stand-ins for the URLs of links and images. */
  content: string;
  /** Puts the URLs back into an answer's HTML. */
  apply: (html: string) => string;
}

/** One request of the panel, with its answer. */
export interface AiOperation {
  feed: WritingFeed;
  /** False for a request without a prompt of the user's. */
  prompt: false | { value: Value };
  /** Starts the same request again, with another prompt if one is given. */
  retry: (prompt?: string) => WritingFeed;
  usingReference?: AiReference;
}

export type DefaultPrompt = { type: 'template'; template: string } | { type: 'text'; text: string };

export type SceneIdentifier = 'new' | 'rewrite-all' | 'reply';

export interface AiCommand {
  key: string;
  label: string;
  icon?: ReactNode;
  exec?: () => void;
  children?: readonly AiCommand[];
}

export interface AiCommandGroup {
  label: string;
  children: readonly AiCommand[];
}

export interface AddFeedArgs {
  generator: FeedGenerator;
  /** False starts the request at once. Otherwise the user completes the prompt first. */
  needUserPrompt: false | { defaultPrompt: DefaultPrompt };
  /** Prefers what the user has typed before, and not sent or not cleared, to the default prompt. */
  keepsTypedPrompt?: boolean;
  reference?: AiReference;
  /** Returns what the empty prompt shows, possibly something else at each call. */
  placeholder?: () => ReactNode;
  /** For a user who has gone on to something else while the panel loaded. */
  leavesFocus?: boolean;
  /** The user can't edit a prompt again once it is submitted. */
  disableEditPrompt?: boolean;
  commands?: readonly AiCommandGroup[];
  sceneIdentifier?: SceneIdentifier;
}

export interface AiAnswer {
  content: string;
  contentType: 'html' | 'text';
}

/** What the host does with an answer. */
export interface HostAction {
  title: ReactNode | ((reference?: AiReference) => ReactNode);
  onClick: (answer: AiAnswer, reference?: AiReference) => unknown;
  autoLogKey: string;
  /** Whether answers about this reference have the action; all have it by default. */
  isOffered?: (reference?: AiReference) => boolean;
}
