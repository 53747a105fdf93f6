import type { Mailbox } from '../mailbox/openMailbox.ts';

/** A typed value that each mailbox keeps under a name. Only the service itself writes it. */
export function defineRecord<Value>(name: string, initial: Value) {
  const read = ({ records }: Mailbox) => (records.read(name) ?? structuredClone(initial)) as Value;
  const write = ({ records }: Mailbox, value: Value) => records.write(name, value);
  return {
    read,
    write,
    update: (mailbox: Mailbox, change: (value: Value) => Value) =>
      write(mailbox, change(read(mailbox))),
    patch: (mailbox: Mailbox, changes: Partial<Value>) =>
      write(mailbox, { ...read(mailbox), ...changes }),
  };
}
