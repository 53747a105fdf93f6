/**
 * Turns two feedback calls into messages for a sender that the caller supplies, and hands back the
 * sender's promise. Without a sender the functions still exist, but each call logs an error and
 * rejects.
 */
type FeedbackOperation = 'commitFeedbackData' | 'getFeedbackDataById';

export type SendFeedbackMessage = (message: {
  type: FeedbackOperation;
  data: unknown;
}) => Promise<unknown>;

export interface FeedbackApi {
  commitFeedbackData(data?: unknown): Promise<unknown>;
  getFeedbackDataById(id?: unknown): Promise<unknown>;
}

/**
 * The outer call only fixes the text; logging waits for the inner one. The rejection is the text
 * itself, not an `Error`.
 */
const failWith = (text: string) => () => {
  console.error(text);
  return Promise.reject(text);
};

/** The feedback functions over a function that sends their messages. */
export function apiCreator(sendMsg?: SendFeedbackMessage): FeedbackApi {
  // Logged once here on creation, then again with a text of its own at each call.
  if (!sendMsg) {
    console.error('[Feedback ERROR]Please init sendMsg');
    return {
      commitFeedbackData: failWith('[Feedback ERROR]Cannot commit data. Please init sendMsg'),
      getFeedbackDataById: failWith('[Feedback ERROR]Cannot get config data. Please init sendMsg'),
    };
  }
  return {
    commitFeedbackData: (data) => sendMsg({ type: 'commitFeedbackData', data }),
    getFeedbackDataById: (id) => sendMsg({ type: 'getFeedbackDataById', data: id }),
  };
}
