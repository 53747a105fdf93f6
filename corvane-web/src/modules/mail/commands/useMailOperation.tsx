import { MessageContentWithAction } from 'corvane-component';
import type { BatchTask, ConversationMove, MailItemTarget, QuerySelection } from 'corvane-core-sdk';
import { MoveMailBatchLimit } from 'corvane-core-sdk/constants';
import { type EitherResult, err, ok } from 'corvane-err-utils';
import { MailItemType } from 'corvane-interface';
import { lazy, Suspense, useEffect, useRef, useState } from 'react';
import { styled } from 'styled-components';
import {
  createGetCOTaskProgressPercentFunc,
  createGetCOTaskStatusFunc,
} from '#web/components/index.ts';
import {
  type CommandResult,
  failed,
  type OutcomeTexts,
  useCoreSDK,
  useReportOutcome,
  useUserAgent,
  useWhileBusy,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { watchUser } from '#web/utils/userInput.ts';
import { getHandledCount } from './handledCount.ts';
import { isLeaving, listLeaving, noteLeaving } from './leavingItems.ts';
import type { MailActionTarget } from './menuAction.ts';
import type { TaskProgressModalProps } from './TaskProgressModal.tsx';
import { type Question, useTabQuestions } from './useTabQuestions.tsx';

const loadModal = async () => ({
  default: (await import('./TaskProgressModal.tsx')).TaskProgressModal,
});
const TaskProgressModal = lazy(loadModal);

export interface MailOperation extends OutcomeTexts {
  title: string;
  /** Set when the items leave their folder, so that repeating the operation would fail. */
  relocation?: Pick<ConversationMove, 'fromFolderId' | 'toFolderId'>;
  /** Replaces the question that only comes when mails of other folders go along. */
  getQuestion?: (otherMailCount: number) => Question;
  /** Applies the operation to a few items in one request. */
  apply: (slice: MailItemTarget) => Promise<EitherResult<unknown>>;
  /** For operations with tasks of their own; the default repeats `apply`. */
  createTaskByIds?: (target: MailItemTarget) => BatchTask;
  createTaskByQuery?: (selection: QuerySelection) => EitherResult<BatchTask>;
}

const Subject = styled.p`
  margin: 0 0 8px;
  font-weight: 600;
  overflow-wrap: anywhere;
`;

interface Relocation {
  key: string;
  /** What is done, and where to: two folders can have the same name. */
  command: string;
  ids: ReadonlySet<string>;
  result: Promise<CommandResult>;
}

type Progress = TaskProgressModalProps & { key: number; onAbandon: () => void };

/** Runs operations on a target: a few items at once, more as a task with a progress dialog. */
export function useMailOperation(target: MailActionTarget) {
  const { run, contextHolder } = useMailOperations();
  return { run: (operation: MailOperation) => run(target, operation), contextHolder };
}

/** Like `useMailOperation`, for callers that learn the target only with the user's click or key. */
export function useMailOperations() {
  const { t } = useTranslation();
  const { mailSDK } = useCoreSDK();
  const { message } = useUserAgent();
  const { ask, ctxHolder } = useTabQuestions();
  const whileBusy = useWhileBusy();
  const report = useReportOutcome();
  const relocations = useRef(new Set<Relocation>());
  const [shown, setShown] = useState<readonly Progress[]>([]);
  const taskCount = useRef(0);
  /** Undefined while the view is closed. */
  const running = useRef<Set<Progress>>(undefined);

  useEffect(() => {
    const tasks = new Set<Progress>();
    running.current = tasks;
    return () => {
      running.current = undefined;
      for (const { onAbandon } of tasks) onAbandon();
    };
  }, []);

  function createTask(
    { type, ids, queryParams, excludeIds, selectedAt, includeIds }: MailActionTarget,
    operation: MailOperation,
  ): EitherResult<BatchTask> {
    const sliced = { frameExecutor: operation.apply, frameSizeLimit: MoveMailBatchLimit };
    if (queryParams) {
      const selection = { itemType: type, queryParams, excludeIds, selectedAt, includeIds };
      return (
        operation.createTaskByQuery?.(selection) ??
        mailSDK.createMailActionTaskByQueryParams({ ...sliced, ...selection })
      );
    }
    const actionTarget = { type, ids };
    return ok(
      operation.createTaskByIds?.(actionTarget) ??
        mailSDK.createMailActionTaskByIds({ ...sliced, actionTarget }),
    );
  }

  function follow(
    task: BatchTask,
    operation: MailOperation,
    { noCollectionPhase, isAwaited }: { noCollectionPhase: boolean; isAwaited: () => boolean },
  ): Promise<CommandResult> {
    const { promise, resolve } = Promise.withResolvers<CommandResult>();
    const toastKey = crypto.randomUUID();
    let isSettled = false;
    let isSeen = false;
    function settle(getResult: () => CommandResult) {
      if (isSettled) return;
      isSettled = true;
      message.destroy(toastKey);
      running.current?.delete(progress);
      setShown((all) => all.filter((one) => one !== progress));
      resolve(getResult());
    }
    /** For a task that nobody watches. */
    function reportEnd() {
      void task.whenStopped().then((value) => {
        const { taskStatus, error } = value;
        if (isSeen && running.current) return;
        if (taskStatus === 'Done') settle(() => report(ok(), operation));
        else settle(() => (error ? report(err(error), operation) : failed));
      });
    }
    function show() {
      message.destroy(toastKey);
      if (isSettled || !running.current) return;
      isSeen = true;
      setShown((all) => [...all, progress]);
    }
    /** Whoever has gone on, perhaps to a new mail, would type into the dialog. */
    async function showOrOffer() {
      await Promise.allSettled([loadModal()]);
      if (isAwaited()) return show();
      if (isSettled || !running.current) return;
      const content = t('maillist.progress.operation.process', { actionDesc: operation.title });
      const action = { title: t('misctext.show'), onClick: show };
      const toast = <MessageContentWithAction {...{ content, action }} />;
      void message.loading({ key: toastKey, duration: 0, content: toast });
      reportEnd();
    }
    async function reportStop() {
      const value = await task.whenStopped();
      if (value.taskStatus === 'Done') report(ok(), operation);
      if (value.taskStatus !== 'Cancelled') return;
      const stopped = t('maillist.progress.operation.stopped', { actionDesc: operation.title });
      const count = getHandledCount(value);
      void message.info(count ? `${stopped} (${count})` : stopped);
    }

    const progress: Progress = {
      key: ++taskCount.current,
      title: operation.title,
      task,
      getStatusText: createGetCOTaskStatusFunc({
        operateDesc: operation.title,
        noCollectionPhase,
        t,
      }),
      getProgressPercent: createGetCOTaskProgressPercentFunc({ noCollectionPhase }),
      onCancel() {
        settle(() => failed);
        void reportStop();
      },
      onFinish: () => settle(() => report(ok(), operation)),
      // The task outlives a view that closes, and then reports through a toast.
      onAbandon: reportEnd,
    };
    if (running.current) {
      running.current.add(progress);
      void showOrOffer();
    } else {
      reportEnd();
    }
    return promise;
  }

  async function applyAtOnce(
    { type, ids }: MailActionTarget,
    operation: MailOperation,
  ): Promise<CommandResult> {
    return report(await whileBusy(operation.title, operation.apply({ type, ids })), operation);
  }

  /** Conversations reach into other folders: an operation on one takes its sent and filed mail. */
  async function countOtherMails(
    { type, ids, queryParams, excludeIds, selectedAt, includeIds }: MailActionTarget,
    relocation: MailOperation['relocation'],
  ): Promise<EitherResult<number>> {
    if (type === MailItemType.mail || !relocation) return ok(0);
    const selection = queryParams && { queryParams, excludeIds, selectedAt, includeIds };
    return mailSDK.countMailsOfOtherFolders({ ids, selection, ...relocation });
  }

  async function startRelocation(
    target: MailActionTarget,
    operation: MailOperation,
  ): Promise<CommandResult> {
    const { successText } = operation;
    let isAwaited = watchUser();
    const counted = await countOtherMails(target, operation.relocation);
    if (counted.isErr()) return report(counted, operation);
    const count = counted.value;
    const question = operation.getQuestion?.(count) ?? (count > 0 && askAboutOthers(target, count));
    if (question) {
      if (!(await ask(question, operation.title)).isConfirmed) return failed;
      isAwaited = watchUser();
    }

    if (count === 0 || !successText) return start(target, operation, isAwaited);
    const others = t('mail.session.otherFolders.success', { count });
    const texts = { successText: `${successText} ${others}` };
    return start(target, { ...operation, ...texts }, isAwaited);
  }

  /** By then, the user may look at another conversation. */
  const askAboutOthers = ({ ids, items }: MailActionTarget, count: number): Question => ({
    title: t('mail.session.otherFolders.confirm', { count }),
    content: (
      <>
        {ids.length === 1 && items?.[0]?.subject && <Subject>{items[0].subject}</Subject>}
        {t('mail.session.otherFolders.explanation')}
      </>
    ),
    okText: t('mail.session.otherFolders.include'),
    isFinal: true,
  });

  async function start(
    target: MailActionTarget,
    operation: MailOperation,
    isAwaited = watchUser(),
  ): Promise<CommandResult> {
    if (!runsAsTask(target)) return applyAtOnce(target, operation);
    const task = createTask(target, operation);
    const noCollectionPhase = !target.queryParams;
    return task.isErr()
      ? report(task, operation)
      : follow(task.value, operation, { noCollectionPhase, isAwaited });
  }

  /** A second click takes only what isn't on its way out already, or else joins the first one. */
  function run(target: MailActionTarget, operation: MailOperation): Promise<CommandResult> {
    if (!operation.relocation) return start(target, operation);
    const { ids, queryParams, excludeIds, selectedAt, includeIds } = target;
    const key = JSON.stringify([ids, queryParams, excludeIds, selectedAt, includeIds]);
    const command = JSON.stringify([operation.title, operation.relocation.toFolderId]);
    const alike = [...relocations.current].filter((one) => one.command === command);
    const same = alike.find((one) => one.key === key);
    const remaining = ids.filter((id) => !alike.some((one) => one.ids.has(id)));
    const last = alike.findLast((one) => ids.some((id) => one.ids.has(id)));
    if (same) return same.result;
    if (last && !queryParams && remaining.length === 0) return last.result;

    const rest = queryParams && {
      excludeIds: [...(excludeIds ?? []), ...listLeaving()],
      includeIds: includeIds?.filter((id) => !isLeaving(id)),
    };
    const relocated = startRelocation({ ...target, ids: remaining, ...rest }, operation);
    const result = noteLeaving(remaining, operation.relocation.fromFolderId, relocated);
    const relocation = { key, command, ids: new Set(remaining), result };
    relocations.current.add(relocation);
    return result.finally(() => relocations.current.delete(relocation));
  }

  const contextHolder = (
    <>
      {ctxHolder}
      {shown.map(({ key, onAbandon: _, ...modal }) => (
        <Suspense key={key}>
          <TaskProgressModal {...modal} />
        </Suspense>
      ))}
    </>
  );
  return { run, contextHolder };
}

/** Whether an operation on the target shows its progress, and can be stopped. */
export const runsAsTask = ({ ids, queryParams }: MailActionTarget) =>
  queryParams !== undefined || ids.length > MoveMailBatchLimit;
