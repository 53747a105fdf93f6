/*
 * Compares what the service stores and what the screen shows with what a test user's presses and
 * typing were meant to do, and passes each difference to `user.complain`. The folders are loaded
 * once, checked against the moves expected of each mail, and then serve as the model for the list
 * on the screen. Written mails are matched by the words typed into them, then followed through
 * drafts, sent copies, open pages and the recipient's inbox. The checks run one after another, as
 * they share the window and bring different tabs to the front.
 */
import { SystemFolderIds } from 'corvane-core-sdk';
import { checkForms } from './forms.ts';
import { deletedFolder, type ImpatientUser, recipient, wait } from './ImpatientUser.ts';
import {
  findAll,
  findBody,
  findCompose,
  findQuestion,
  findRows,
  readCompose,
  readLines,
  subjectOf,
  textOf,
  type WrittenMail,
} from './screen.ts';
import type { Writing } from './Writing.ts';

/** As many as surely have room. */
const mostRenderedRows = 14;

/**
 * The parsed document is apart from the page: it isn't rendered, and its scripts don't run.
 */
const parse = (html: string) => readLines(new DOMParser().parseFromString(html, 'text/html').body);

/** Compares the service and the screen with what the user meant. */
export async function checkOutcome(user: ImpatientUser): Promise<void> {
  await checkFolders(user);
  await checkWritings(user);
  await checkForms(user);
}

/** The subjects of a folder's mails, the latest first. */
async function listSubjects({ backend, email }: ImpatientUser, folderId: string) {
  const query = JSON.stringify({ folderId });
  // A mail behind the 300th isn't seen and would count as gone, so test folders have to stay
  // smaller than that.
  const page = { query, offset: 0, length: 300 };
  const { dataList } = await backend.requestAs(email, 'MailQueryMailList', page);
  return dataList.map(({ subject }) => subject ?? '');
}

async function checkFolders(user: ImpatientUser): Promise<void> {
  // Keyed by name, as `findFolders` answers in names: two folders with the same name would
  // overwrite each other.
  const listed = new Map<string, string[]>();
  for (const { id, name } of [...user.folders, deletedFolder]) {
    listed.set(name, await listSubjects(user, id));
  }
  const countIn = (name: string, subject: string) =>
    listed.get(name)?.filter((one) => one === subject).length ?? 0;
  for (const { name: home, subjects } of user.folders) {
    for (const subject of subjects) {
      const expected = user.mails.findFolders(subject, home);
      // Has a name for each copy, not for each folder: two copies in A and one in B give [A, A,
      // B].
      const places = [...listed.keys()].flatMap((name) =>
        Array.from({ length: countIn(name, subject) }, () => name),
      );
      // A mail has to be in one place only, even if several are allowed. Two copies in an allowed
      // folder leave one in `others`, and a mail that is nowhere gives '', which isn't among the
      // expected names.
      const [place = '', ...others] = places;
      if (others.length > 0 || !expected.includes(place)) {
        user.complain(`“${subject}” is in [${places.join()}] instead of [${expected.join()}]`);
      }
    }
  }
  const filed = await listSubjects(user, user.filed.id);
  // Joined in the order of the list, so a changed order counts as a difference, too.
  if (filed.join() !== user.filed.subjects.join()) {
    user.complain(`Of [${user.filed.subjects.join()}], [${filed.join()}] are still filed`);
  }
  await checkList(user, listed);
}

/** A longer list renders only some of its rows. */
const isSameList = (shown: readonly string[], expected: readonly string[]) =>
  expected.length > mostRenderedRows
    ? shown.length > 0 && `${expected.join()},`.includes(`${shown.join()},`)
    : shown.join() === expected.join();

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
    // Mails with the same subject are expected to share a single row.
    const expected = [...new Set(name === undefined ? [] : listed.get(name))];
    return { name, expected, shown: findRows().map(subjectOf) };
  };
  let { name, expected, shown } = read();
  // Gives the screen up to 60 × 50 ms, about 3 s, to catch up. Only the screen is read again:
  // `listed` stays as it was loaded.
  for (let round = 0; round < 60 && !isSameList(shown, expected); round++) {
    await wait(50);
    ({ name, expected, shown } = read());
  }
  user.note(`${name} shows ${shown.length} mails`);
  // Without a selected folder that is known by name, there is nothing to compare the rows with.
  if (name !== undefined && !isSameList(shown, expected)) {
    user.complain(`${name} shows ${shown.join(', ')} instead of ${expected.join(', ')}`);
  }
}

/** The page of a mail that is still open. Those of tabs far behind have to be shown first. */
async function showCompose({ window }: ImpatientUser, { composeId = '' }: Writing) {
  const key = `compose:${composeId}`;
  const findPage = () => findCompose(composeId);
  if (!window.tabController.tabInfos.some((tab) => tab.key === key)) return findPage();
  window.tabController.focus(key);
  // Waits up to 100 × 50 ms, about 5 s, for the page to have its body.
  for (let round = 0; round < 100 && !findBody(findPage()); round++) await wait(50);
  return findPage();
}

/** The mails that the user has written, as far as they are in these folders. */
async function readWritten(
  { backend, email }: ImpatientUser,
  folderIds: readonly string[],
  owner = email,
): Promise<(WrittenMail & { isSent: boolean })[]> {
  const lists = await Promise.all(
    folderIds.map((folderId) =>
      backend.requestAs(owner, 'MailQueryMailList', {
        query: JSON.stringify({ folderId }),
        offset: 0,
        length: 100,
      }),
    ),
  );
  // The sender is the user even when `owner` is the recipient, so mails from others in that inbox
  // are left out.
  const own = lists.flatMap(({ dataList }) => dataList).filter(({ from }) => from.email === email);
  const loaded = await Promise.all(
    own.map(({ mailId }) => backend.requestAs(owner, 'MailLoadMail', { mailId })),
  );
  // `Promise.all` keeps the order, so `own[index]` is the list entry of the same mail.
  return loaded.map(({ data }, index) => ({
    isSent: own[index]?.sendStatus !== undefined,
    to: (data?.to ?? []).map((person) => person.email),
    subject: data?.subject ?? '',
    body: parse(data?.body ?? ''),
    files: (data?.attachList ?? []).map(({ fileName }) => fileName ?? ''),
  }));
}

async function checkWritings(user: ImpatientUser): Promise<void> {
  const { draft, inbox, sentitems, deleted } = SystemFolderIds;
  // What belongs to a conversation goes with it.
  const folderIds = [draft, sentitems, deleted, ...user.folders.map(({ id }) => id)];
  const written = await readWritten(user, folderIds);
  const sent = written.filter(({ isSent }) => isSent);
  const saved = written.filter(({ isSent }) => !isSent);
  const received = await readWritten(user, [inbox], recipient);
  const allWords = user.listWords();
  for (const writing of user.writings) {
    // Mails are matched by typed words, not by ids: one with words of two writings counts for
    // both.
    const select = (mails: readonly WrittenMail[]) => mails.filter((mail) => writing.isIn(mail));
    const copies = select(sent);
    const drafts = select(saved);
    const page = await showCompose(user, writing);
    for (const unfold of page ? findAll('button', page) : []) {
      if (textOf(unfold) === 'Show all') unfold.click();
    }
    if (page) await wait(50);
    const open = page ? [readCompose(page)] : [];
    // An open page counts instead of the saved drafts, so text that only a draft has is reported
    // as missing.
    const versions = [...copies, ...(page ? open : drafts)];
    user.note(`${writing.name}: ${JSON.stringify({ copies, open, drafts })}`);

    // Sorted, so that the order of loading doesn't matter. Two copies with the same subject, body
    // and files make a set of one, which is less than two: the mail left twice.
    const describe = (mails: readonly WrittenMail[]) =>
      mails.map(({ subject, body, files }) => JSON.stringify([subject, body, files])).toSorted();
    // After a lost response, a later version can leave as well, if the user sends it again.
    if (new Set(describe(copies)).size < copies.length) user.complain(`${writing.name} left twice`);
    if (copies.length > 0 && writing.sends.length === 0) {
      user.complain(`${writing.name} left without a Send`);
    }
    // Only copies addressed to the recipient can arrive there, each exactly once.
    const expected = describe(copies.filter(({ to }) => to.includes(recipient))).join();
    const arrived = describe(select(received)).join();
    if (arrived !== expected) {
      user.complain(`${writing.name} arrived as [${arrived}] instead of [${expected}]`);
    }
    if (versions.length === 0 && !writing.isDiscarded) user.complain(`${writing.name} is gone`);
    else for (const problem of writing.compare(versions, allWords)) user.complain(problem);
    // While the page is open, `latest` is undefined, which skips the checks for lost words and
    // leftover drafts.
    const [latest] = page ? [] : copies;
    const lost = latest ? writing.findLost(latest) : [];
    if (lost.length > 0) user.complain(`${writing.name} has left without “${lost.join(' ')}”`);
    if (latest && drafts.length > 0)
      user.complain(`${writing.name} has left, and is still a draft`);
  }
}
