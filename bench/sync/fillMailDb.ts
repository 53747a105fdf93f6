/*
 * Fills a mail database with generated mails and exports the words that searches can look for in
 * them. The module has two roles: on the main thread `fillMailDb` starts a worker from this same
 * file, and in that worker loading the module runs `fill` with the path and count it was given.
 * The caller waits for the worker's exit, by which time the connection is closed.
 */
import { once } from 'node:events';
import { isMainThread, Worker, workerData } from 'node:worker_threads';
import { openConnection } from '../../src/main/service/storage/database/createDatabaseInstance.ts';
import {
  coreApiMailToStorageMail,
  MailRepository,
} from '../../src/main/service/storage/mailDb/index.ts';

/**
 * Neither word can come from the vocabulary, whose words begin with "w", so the number of matches
 * is exact.
 */
export const rareWord = 'zeppelin';
export const commonWord = 'harbour';
/** Begins one word in 36 of the vocabulary. */
export const wordBeginning = 'w1';

/**
 * The factor spreads the words over many beginnings and keeps them distinct: index 1 gives "w63z".
 */
const vocabulary = Array.from({ length: 20_000 }, (_, index) => `w${(index * 7919).toString(36)}`);

/**
 * Adds mails with bodies of about 2 KB to the inbox of a closed mail.db. A worker does it, so that
 * collecting its garbage isn't measured as a delay of the client.
 */
export async function fillMailDb(path: string, count: number): Promise<void> {
  // An error thrown in the worker rejects this promise, because `once` also listens for 'error'.
  await once(new Worker(import.meta.filename, { workerData: { path, count } }), 'exit');
}

// Has to stay below the constants that `fill` reads, since it runs while the module loads.
if (!isMainThread) fill(workerData);

function fill({ path, count }: { path: string; count: number }): void {
  const connection = openConnection(path);
  const repository = new MailRepository(connection);
  // The cube favours the front of the vocabulary, as in real text: 0.5 becomes 0.125, so half of
  // the words come from the first 2,500.
  const word = () => vocabulary[Math.floor(Math.random() ** 3 * vocabulary.length)];
  const paragraph = () => `<p>${Array.from({ length: 60 }, word).join(' ')}</p>`;
  // One transaction around the whole loop spares a commit per mail.
  repository.transaction(() => {
    for (let index = 0; index < count; index += 1) {
      const marker = index % 2000 === 0 ? rareWord : '';
      // The dates go back from the start of 2020 in steps of ten minutes, so 200,000 mails span
      // almost four years and none is from the last month. Two consecutive mails share a session,
      // and one in 1,000 is unread.
      const mail = coreApiMailToStorageMail({
        itemId: `bench-${index}`,
        folderId: '2',
        from: { alias: `Sender ${index % 500}`, address: `sender${index % 500}@port.example` },
        to: [{ alias: 'Clara Whitfield', address: 'clara@northmere.example' }],
        subject: `${word()} ${word()} ${word()}`,
        summary: paragraph().slice(3, 120),
        bodyHTML: `<p>${commonWord} ${marker}</p>${Array.from({ length: 5 }, paragraph).join('')}`,
        attachList: index % 3 === 0 ? [{ id: '1', name: `${word()}.pdf`, size: 1000 }] : undefined,
        read: index % 1000 !== 0,
        messageId: `<${index}@port.example>`,
        sessionId: `session-${Math.floor(index / 2)}`,
        date: Date.UTC(2020, 0) - index * 600_000,
        forwarded: false,
        replied: false,
        priority: 0,
        flag: '',
      });
      repository.insert(mail);
    }
  });
  connection.close();
}
