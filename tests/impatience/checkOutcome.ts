import { SystemFolderIds } from 'corvane-core-sdk';
import { checkForms } from './forms.ts';
import { type ImpatientUser, wait } from './ImpatientUser.ts';
import {
  findAll,
  findCompose,
  findQuestion,
  findRows,
  readCompose,
  readLines,
  subjectOf,
  textOf,
  type WrittenMail,
} from './screen.ts';
import { findWords, type Writing } from './Writing.ts';

const parse = (html: string) => readLines(new DOMParser().parseFromString(html, 'text/html').body);

/** Compares the service and the screen with what the user meant. */
export async function checkOutcome(user: ImpatientUser, email: string): Promise<void> {
  await checkFolders(user, email);
  await checkWritings(user, email);
  await checkForms(user, email);
}

async function checkFolders(user: ImpatientUser, email: string): Promise<void> {
  const listed = new Map<string, string[]>();
  for (const { id: folderId, name, subjects } of user.folders) {
    const { dataList } = await user.backend.requestAs(email, 'MailQueryMailList', {
      query: JSON.stringify({ folderId }),
      offset: 0,
      length: 100,
    });
    const stored = dataList.map(({ subject }) => subject);
    listed.set(name, stored);
    for (const subject of subjects) {
      const fate = user.mails.getFate(subject);
      const isThere = stored.includes(subject);
      if (fate === 'goes' && isThere) user.complain(`“${subject}” should have left its folder`);
      if (fate === 'stays' && !isThere) user.complain(`“${subject}” should still be there`);
    }
  }
  await checkList(user, listed);
}

/** The list on the screen has the same mails as its folder. */
async function checkList(
  user: ImpatientUser,
  listed: ReadonlyMap<string, string[]>,
): Promise<void> {
  if (findQuestion()) return;
  user.window.tabController.focus('mail:main');
  const read = () => {
    const folder = textOf(findAll('[role="treeitem"][aria-selected="true"]')[0]);
    const name = [...listed.keys()].find((one) => folder.startsWith(one));
    const expected = name === undefined ? [] : (listed.get(name) ?? []);
    return { name, expected, shown: findRows().map(subjectOf) };
  };
  let { name, expected, shown } = read();
  for (let round = 0; round < 60 && shown.join() !== expected.join(); round++) {
    await wait(50);
    ({ name, expected, shown } = read());
  }
  user.note(`${name} shows ${shown.length} mails`);
  if (name !== undefined && shown.join() !== expected.join()) {
    user.complain(`${name} shows ${shown.join(', ')} instead of ${expected.join(', ')}`);
  }
}

/** The page of a mail that is still open. Those of tabs far behind have to be shown first. */
async function showCompose({ window }: ImpatientUser, { composeId = '' }: Writing) {
  const key = `compose:${composeId}`;
  if (!window.tabController.tabInfos.some((tab) => tab.key === key)) return undefined;
  window.tabController.focus(key);
  const isReady = () => findAll('[role="textbox"][aria-label="Message body"]').length > 0;
  for (let round = 0; round < 100 && !isReady(); round++) await wait(50);
  return findCompose(composeId);
}

/** The sender's copy of each mail that has left. */
async function readSentMails({ backend }: ImpatientUser, email: string): Promise<WrittenMail[]> {
  const { dataList } = await backend.requestAs(email, 'MailQueryMailList', {
    query: JSON.stringify({ folderId: SystemFolderIds.sentitems }),
    offset: 0,
    length: 100,
  });
  const loaded = await Promise.all(
    dataList.map(({ mailId }) => backend.requestAs(email, 'MailLoadMail', { mailId })),
  );
  return loaded.map(({ data }) => ({
    to: (data?.to ?? []).map((person) => person.email),
    subject: data?.subject ?? '',
    body: parse(data?.body ?? ''),
  }));
}

async function checkWritings(user: ImpatientUser, email: string): Promise<void> {
  const allSent = await readSentMails(user, email);
  const allWords = user.listWords();
  for (const writing of user.writings) {
    const own = new Set(writing.typed.flatMap(({ text }) => findWords(text)));
    const copies = allSent.filter(({ to, subject, body }) =>
      findWords(`${to.join(' ')} ${subject} ${body}`).some((word) => own.has(word)),
    );
    if (copies.length > 1) user.complain(`${writing.name} has left ${copies.length} times`);
    const [sent] = copies;
    if (sent && writing.sends.length === 0) user.complain(`${writing.name} left without a Send`);
    const compose = sent ? undefined : await showCompose(user, writing);
    const written = sent ?? (compose && readCompose(compose));
    user.note(`${writing.name} ${sent ? 'has left' : 'is open'}: ${JSON.stringify(written)}`);
    if (!written) user.complain(`${writing.name} is gone`);
    else for (const problem of writing.compare(written, allWords)) user.complain(problem);
    const lost = sent ? writing.findLost(sent) : [];
    if (lost.length > 0) user.complain(`${writing.name} has left without “${lost.join(' ')}”`);
  }
}
