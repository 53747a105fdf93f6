/*
 * Plays one seeded session of hurried user steps in the main window, against a backend that delays
 * and loses requests, and returns the problems found along with the written report. The mailbox is
 * filled and the window rendered first; then the bridge's `invoke` is wrapped, so that the user's
 * model hears of a mail change when its request leaves and again when the answer is there. Steps
 * follow until the count is reached or a problem turns up. After that the disturbances end, the
 * session waits for quiet, and the model is compared with the outcome.
 */
import { SystemFolderIds } from 'corvane-core-sdk';
import { GlobalErrCode, isErrSerialization } from 'corvane-err-utils';
import { colleagueEmail, connectTestBackend, type TestBackend } from 'corvane-testing/browser';
import { renderMainWindow } from 'corvane-testing/feature';
import { page } from 'vitest/browser';
import { listLeaving } from '#web/modules/mail/commands/leavingItems.ts';
import { BRIDGE_NAMESPACE } from '../../src/common/bridge/index.ts';
import { createRandom } from '../writing/random.ts';
import { checkOutcome } from './checkOutcome.ts';
import {
  deletedFolder,
  type Folder,
  ImpatientUser,
  longFolderName,
  sender,
  wait,
} from './ImpatientUser.ts';
import type { MailChange } from './MailCommands.ts';
import { findButton, findQuestion, findUndoSend, isAsking } from './screen.ts';
import { takeStep } from './steps.ts';

/** An account with few mails of its own. */
const email = colleagueEmail;

const sendDelaySeconds = 5;
const uploadMs = 1500;

/** More than a list loads at first. */
const longFolderSize = 90;

/**
 * For a mail command, `mails` or `sessions` holds a JSON array of ids as a string, and for a move
 * `argument` is the id of the target folder.
 */
interface ServiceCall {
  apiKey: string;
  param: {
    op: string;
    mails?: string;
    sessions?: string;
    argument?: string;
    /** Of a conversation that is counted before a command, and not only read. */
    sessionId?: string;
    preferCache?: boolean;
  };
}

/**
 * The prefix “to ” carries meaning: `observeRequests` settles a change in the model only if its
 * text starts that way. An operation missing from the table becomes “to nowhere” and so is treated
 * as a move as well.
 */
function readChange({ folders }: ImpatientUser, { op, argument }: ServiceCall['param']) {
  const name = [...folders, deletedFolder].find(({ id }) => id === argument)?.name ?? argument;
  const changes: Record<string, MailChange> = {
    delete: 'to Deleted',
    move: `to ${name}`,
    markread: 'read',
    markunread: 'unread',
    changetag: 'mark',
  };
  return changes[op] ?? 'to nowhere';
}

/** Shows the user's model each request that changes mails. */
function observeRequests(user: ImpatientUser): void {
  const provider = Reflect.get(globalThis, BRIDGE_NAMESPACE);
  const { invoke } = provider;
  // Replaced in place, so this has to happen before the first step; a request sent earlier would
  // be unknown to the model. Calls to other namespaces pass through untouched.
  provider.invoke = async (namespace: string, method: string, args: [ServiceCall]) => {
    if (namespace !== 'requestClient') return invoke(namespace, method, args);
    const [{ apiKey, param }] = args;
    const change = apiKey === 'MailOperateMails' ? readChange(user, param) : undefined;
    const ids = JSON.parse(param?.mails ?? param?.sessions ?? '[]');
    // Called before the request is passed on, so the model knows of the change while the answer is
    // still pending. The subjects are kept to settle the same mails afterwards.
    const subjects = change ? user.watchRequest(change, ids) : [];
    // In these mailboxes, conversations have their subject as their id.
    if (param?.sessionId && !param.preferCache) user.mails.begin(param.sessionId);
    user.runningRequests++;
    const response = await invoke(namespace, method, args);
    user.runningRequests--;
    user.lastRequestAt = performance.now();
    // A failed request comes back as a serialized error value, so it has to be told apart here
    // from a normal response.
    if (isErrSerialization(response)) {
      user.note(`  ${apiKey} failed: ${response.value.code} ${subjects.join(', ')}`);
      const isLost = response.value.code === GlobalErrCode.REQUEST_NETWORK_UNKNOWN_ERROR;
      if (change?.startsWith('to ')) user.mails.endInError(subjects, { isLost });
      // Before a conversation moves, its mails in other folders are counted.
      else if (apiKey === 'MailLoadSession') user.mails.callOff();
    } else if (change) {
      if (change.startsWith('to ')) user.mails.endWell(subjects);
      user.note(`  response: ${change} ${subjects.join(', ')}`);
    }
    return response;
  };
}

async function fillMailbox(
  { requestAs, control }: TestBackend,
  { hasConversations, hasLongFolder }: { hasConversations: boolean; hasLongFolder: boolean },
): Promise<{ folders: Folder[]; filed: Folder; ids: Map<string, string> }> {
  const createFolder = async (name: string) =>
    (await requestAs(email, 'NavigateCreateFolder', { name, parentId: '' })).folder.id;
  const list = (name: string, count: number) =>
    Array.from({ length: count }, (_, at) => `${name} ${at + 1}`);
  const inbox = list('Inbox', 9);
  const page = { query: JSON.stringify({ folderId: SystemFolderIds.inbox }), offset: 0 };
  // Has to be read before new mails are delivered, or the list would contain those too.
  const { dataList: older } = await requestAs(email, 'MailQueryMailList', { ...page, length: 9 });
  const folders = [
    { id: SystemFolderIds.inbox, name: 'Inbox', subjects: inbox },
    { id: await createFolder('Alpha'), name: 'Alpha', subjects: list('Alpha', 4) },
  ];
  // Returned apart from the other folders. With conversations it gets “Inbox 6” and “Inbox 7”, and
  // as the subject is also the session id, these two conversations have mails in both folders.
  const filed = {
    id: await createFolder('Filed'),
    name: 'Filed',
    subjects: hasConversations ? inbox.slice(5, 7) : [],
  };
  if (hasLongFolder) {
    folders.push({
      id: await createFolder(longFolderName),
      name: longFolderName,
      subjects: list(longFolderName, longFolderSize),
    });
  }
  const ids = new Map<string, string>();
  const now = Date.now();
  for (const { id: folderId, subjects } of [...folders, filed]) {
    // Each mail is a minute older than the one before it: “Inbox 1” is from now, “Inbox 9” from
    // eight minutes ago. The order of the subjects is therefore newest first.
    for (const [age, subject] of subjects.entries()) {
      const id = await control.receiveMail({
        email,
        subject,
        folderId,
        from: sender,
        date: now - age * 60_000,
        sessionId: subject,
        body: `Text of ${subject}`,
      });
      ids.set(id, subject);
    }
  }
  // Added only after the loop above, which would otherwise deliver these mails a second time.
  for (const { mailId, subject = '' } of older) {
    ids.set(mailId, subject);
    folders[0]?.subjects.push(subject);
  }
  return { folders, filed, ids };
}

/** The mails of a command that still waits for an answer would count as moving in the next session, too. */
async function endCommands(): Promise<void> {
  // Gives up after 100 rounds of 50 ms, about five seconds, even if mails are still leaving.
  for (let round = 0; round < 100 && listLeaving().length > 0; round++) {
    const question = findQuestion();
    if (question) findButton('Cancel', question)?.click();
    await wait(50);
  }
}

/** Works as the seed says, and returns what went wrong, with all steps. */
export async function runSession(seed: number, stepCount: number) {
  const backend = await connectTestBackend({ accounts: [email] });
  // Seed 10 gives a long folder, no conversations and undo; seed 12 gives conversations and undo,
  // with the editor flag off. For seed 15 both remainders are zero, and conversations win over the
  // long folder.
  const hasConversations = seed % 3 === 0;
  const hasLongFolder = seed % 5 === 0 && !hasConversations;
  const { folders, filed, ids } = await fillMailbox(backend, { hasConversations, hasLongFolder });
  localStorage.setItem('desktop-editor-v2-enabled', String(seed % 4 > 0));
  const window = await renderMainWindow({ backend });
  await page.viewport(1280, 1240);
  const user = new ImpatientUser(email, backend, window, { folders, filed });
  for (const [id, subject] of ids) user.learnSubject(id, subject);
  observeRequests(user);
  user.canUndo = seed % 2 === 0;
  window.sdk.globalConfigSDK.updateUserSetting({ sessionMode: hasConversations });
  if (user.canUndo) await window.sdk.settingsSDK.settingsV2.update({ sendDelaySeconds });
  // Starts only now, so that filling the mailbox, rendering and saving the settings can't be hit
  // by a lost request.
  await backend.control.disturb({ seed, longestDelayMs: 2000, lossRate: 0.04 });
  await backend.control.delay({ request: '/attachment/uploadex', milliseconds: uploadMs });
  let doneCount = 0;
  for (; doneCount < stepCount && user.problems.length === 0; doneCount++) {
    // Each step has its own source, so the number of draws in one step doesn't shift the next.
    // Step 7 of seed 3 uses 30007. From 10,000 steps on, the numbers would overlap with those of
    // the next seed.
    const random = createRandom(seed * 10_000 + doneCount);
    await takeStep(user, random);
    await wait(random.chance(0.15) ? 1500 : random.upTo(300));
  }
  user.note('stops and waits');
  if (findQuestion()) user.mails.callOff();
  await backend.control.reset({});
  const stoppedAt = performance.now();
  const end = stoppedAt + 15_000;
  // Quiet means that 1.5 s have passed, no request runs, the last answer is 700 ms old and no mail
  // can be called back. An answer 1.2 s after the stop thus extends the wait to 1.9 s. The loop
  // below ends after 15 s in any case.
  const isBusy = () =>
    // Questions can wait for a pause.
    performance.now() - stoppedAt < 1500 ||
    user.runningRequests > 0 ||
    performance.now() - user.lastRequestAt < 700 ||
    findUndoSend() !== undefined;
  while (performance.now() < end && isBusy()) await wait(50);
  // The last command may have asked only now.
  if (isAsking()) user.mails.callOff();
  // Comes before `endCommands`, which clicks Cancel and so would change what is checked.
  await checkOutcome(user);
  await endCommands();
  user.dispose();
  localStorage.removeItem('desktop-editor-v2-enabled');
  const { problems, failedDragCount } = user;
  return { problems, report: user.report.join('\n'), stepCount: doneCount, failedDragCount };
}
