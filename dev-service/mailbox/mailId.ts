/** Where a mail id points: a mail as it was after some number of moves. */
export interface MailPlace {
  date: number;
  id: number;
  moves: number;
}

/** Writes a mail id. It tells the mail's place in time, so that paging can go on after the mail has gone. */
export function toMailId({ date, id, moves }: MailPlace): string {
  return [date, id, moves].map((part) => part.toString(36)).join('-');
}

/** Reads a mail id; returns nothing for any other string. */
export function parseMailId(mailId: string): MailPlace | undefined {
  const parts = /^(-?[0-9a-z]+)-([0-9a-z]+)-([0-9a-z]+)$/.exec(mailId);
  const [date, id, moves] = (parts ?? []).slice(1).map((part) => Number.parseInt(part, 36));
  return date === undefined || id === undefined || moves === undefined
    ? undefined
    : { date, id, moves };
}
