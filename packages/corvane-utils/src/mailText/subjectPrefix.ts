const replyPrefixes = ['答复', '答覆', '回复', '回覆', 'Re'].flatMap(withBothColons);

/** The reply, forward and meeting prefixes that a new subject replaces. */
export const removePrefixList: readonly string[] = [
  ...replyPrefixes,
  ...['转发', '轉發', '轉寄', 'Fw', 'Fwd'].flatMap(withBothColons),
  ...['接受', '暂定', '暫定', '拒绝', '拒絕'].flatMap(withBothColons),
  ...['已接受', '已暂定', '已暫定', '已拒绝', '已拒絕', '已取消'].flatMap(withBothColons),
  'accepted:',
  'tentatived:',
  'declined:',
  'accept:',
  'tentative:',
  'decline:',
  'cancel:',
  'canceled:',
  'cancelled:',
  ...['会议转发通知', '會議轉發通知'].flatMap(withBothColons),
  'Meeting Forward Notification:',
];

function withBothColons(word: string): string[] {
  return [`${word}:`, `${word}：`];
}

/** Takes one reply, forward or meeting prefix off a subject; a second one stays. */
export function removeOneExistingPrefixFromSubject(
  subject: string,
  prefixes: readonly string[] = removePrefixList,
): string {
  const prefix = prefixes.find(
    (candidate) => subject.slice(0, candidate.length).toLowerCase() === candidate.toLowerCase(),
  );
  return prefix === undefined ? subject : subject.slice(prefix.length).trim();
}

/**
 * The subject of a conversation, given that of its oldest known mail. Without the reply prefixes it
 * stays the same when older mails turn up.
 */
export function getConversationSubject(subject: string): string {
  let rest = subject.trim();
  for (;;) {
    const shorter = removeOneExistingPrefixFromSubject(rest, replyPrefixes);
    if (!shorter || shorter === rest) return rest;
    rest = shorter;
  }
}
