import { SystemFolderIds } from 'corvane-core-sdk';
import { isErrSerialization } from 'corvane-err-utils';
import { colleagueEmail, connectTestBackend, type TestBackend } from 'corvane-testing/browser';
import { renderMainWindow } from 'corvane-testing/feature';
import { page } from 'vitest/browser';
import { BRIDGE_NAMESPACE } from '../../src/common/bridge/index.ts';
import { createRandom } from '../writing/random.ts';
import { checkOutcome } from './checkOutcome.ts';
import { type Folder, ImpatientUser, wait } from './ImpatientUser.ts';
import type { MailChange } from './MailCommands.ts';
import { findButton } from './screen.ts';
import { takeStep } from './steps.ts';

/** An account with few mails of its own. */
const email = colleagueEmail;

const sendDelaySeconds = 5;

const changes: Record<string, MailChange> = {
  ...{ delete: 'relocate', delete_permanent: 'relocate', move: 'relocate' },
  ...{ markread: 'read', markunread: 'unread', changetag: 'mark' },
};

interface ServiceCall {
  apiKey: string;
  param: { op: string; mails?: string; argument?: string };
}

/** Shows the user's model each request that changes mails. */
function observeRequests(user: ImpatientUser): void {
  const provider = Reflect.get(globalThis, BRIDGE_NAMESPACE);
  const { invoke } = provider;
  provider.invoke = async (namespace: string, method: string, args: [ServiceCall]) => {
    if (namespace !== 'requestClient') return invoke(namespace, method, args);
    const [{ apiKey, param }] = args;
    const isChange = apiKey === 'MailOperateMails';
    const change = changes[param?.op] ?? 'relocate';
    const subjects = isChange
      ? user.watchRequest(
          change,
          JSON.parse(param.mails ?? '[]'),
          `${param.op} ${param.argument ?? ''}`,
        )
      : [];
    user.runningRequests++;
    const response = await invoke(namespace, method, args);
    user.runningRequests--;
    user.lastRequestAt = performance.now();
    if (isErrSerialization(response)) {
      user.note(`  ${apiKey} failed: ${response.value.code} ${subjects.join(', ')}`);
      if (isChange && change === 'relocate') user.mails.fail(subjects);
    } else if (isChange) {
      user.note(`  response: ${param.op} ${subjects.join(', ')}`);
    }
    return response;
  };
}

async function fillMailbox({ requestAs, control }: TestBackend): Promise<Folder[]> {
  const { folder } = await requestAs(email, 'NavigateCreateFolder', {
    name: 'Alpha',
    parentId: '',
  });
  const now = Date.now();
  const fill = async (id: string, name: string, count: number): Promise<Folder> => {
    const subjects = Array.from({ length: count }, (_, at) => `${name} ${at + 1}`);
    for (const [age, subject] of subjects.entries()) {
      await control.receiveMail({
        ...{ email, subject, folderId: id, date: now - age * 60_000 },
        from: { name: 'Omar Benali', email: 'omar@harbour.example' },
        body: `Text of ${subject}`,
      });
    }
    return { id, name, subjects };
  };
  return [await fill(SystemFolderIds.inbox, 'Inbox', 11), await fill(folder.id, 'Alpha', 6)];
}

/** Works as the seed says, and returns what went wrong, with all steps. */
export async function runSession(seed: number, stepCount: number) {
  const backend = await connectTestBackend({ accounts: [email] });
  const folders = await fillMailbox(backend);
  const window = await renderMainWindow({ backend });
  await page.viewport(1280, 1240);
  const user = new ImpatientUser(backend, window, folders);
  observeRequests(user);
  user.canUndo = seed % 2 === 0;
  if (user.canUndo) await window.sdk.settingsSDK.settingsV2.update({ sendDelaySeconds });
  await backend.control.disturb({ seed, longestDelayMs: 2000, lossRate: 0.04 });
  let doneCount = 0;
  for (; doneCount < stepCount && user.problems.length === 0; doneCount++) {
    const random = createRandom(seed * 10_000 + doneCount);
    await takeStep(user, random);
    await wait(random.chance(0.15) ? 1500 : random.upTo(300));
  }
  user.note('stops and waits');
  await backend.control.reset({});
  const end = performance.now() + 15_000;
  const isBusy = () =>
    user.runningRequests > 0 ||
    performance.now() - user.lastRequestAt < 700 ||
    findButton('Undo') !== undefined;
  while (performance.now() < end && isBusy()) await wait(50);
  await checkOutcome(user, email);
  user.dispose();
  return { problems: user.problems, report: user.report.join('\n'), stepCount: doneCount };
}
