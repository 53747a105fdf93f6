import type { BatchTask, ConversationMove, MailItemTarget, QuerySelection } from 'corvane-core-sdk';
import { MoveMailBatchLimit } from 'corvane-core-sdk/constants';
import { type EitherResult, err, ok } from 'corvane-err-utils';
import { MailItemType } from 'corvane-interface';
import { lazy, Suspense, useEffect, useRef, useState } from 'react';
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
import type { MailActionTarget } from './menuAction.ts';
import type { TaskProgressModalProps } from './TaskProgressModal.tsx';

const TaskProgressModal = lazy(async () => ({
  default: (await import('./TaskProgressModal.tsx')).TaskProgressModal,
}));

export interface MailOperation extends OutcomeTexts {
  title: string;
  /** Set when the items leave their folder, so that repeating the operation would fail. */
  relocation?: Pick<ConversationMove, 'fromFolderId' | 'toFolderId'>;
  /** How many mails of other folders go along, where the caller has already asked the user. */
  otherMailCount?: number;
  /** Applies the operation to a few items in one request. */
  apply: (slice: MailItemTarget) => Promise<EitherResult<unknown>>;
  /** For operations with tasks of their own; the default repeats `apply`. */
  createTaskByIds?: (target: MailItemTarget) => BatchTask;
  createTaskByQuery?: (selection: QuerySelection) => EitherResult<BatchTask>;
}

type Progress = TaskProgressModalProps & { key: number; onAbandon: () => void };

/** Runs operations on a target: a few items at once, more as a task with a progress dialog. */
export function useMailOperation(target: MailActionTarget) {
  const { type, ids, queryParams, excludeIds, selectedAt, includeIds } = target;
  const { t } = useTranslation();
  const { mailSDK } = useCoreSDK();
  const { confirm } = useUserAgent();
  const whileBusy = useWhileBusy();
  const report = useReportOutcome();
  const relocations = useRef(new Map<string, Promise<CommandResult>>());
  const [progress, setProgress] = useState<Progress>();
  const taskCount = useRef(0);
  const isMounted = useRef(false);

  useEffect(() => {
    isMounted.current = true;
    return () => {
      isMounted.current = false;
    };
  }, []);
  useEffect(() => progress?.onAbandon, [progress]);

  function createTask(operation: MailOperation): EitherResult<BatchTask> {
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

  function follow(task: BatchTask, operation: MailOperation): Promise<CommandResult> {
    const { promise, resolve } = Promise.withResolvers<CommandResult>();
    const noCollectionPhase = !queryParams;
    let isSettled = false;
    function settle(getResult: () => CommandResult) {
      if (isSettled) return;
      isSettled = true;
      setProgress((shown) => (shown?.task === task ? undefined : shown));
      resolve(getResult());
    }
    // The task outlives a view that closes, and then reports through a toast.
    function onAbandon() {
      void task.whenStopped().then((value) => {
        const { taskStatus, error } = value;
        if (taskStatus === 'Done') settle(() => report(ok(), operation));
        else settle(() => (error ? report(err(error), operation) : failed));
      });
    }

    if (!isMounted.current) onAbandon();
    setProgress({
      key: ++taskCount.current,
      title: operation.title,
      task,
      getStatusText: createGetCOTaskStatusFunc({
        operateDesc: operation.title,
        noCollectionPhase,
        t,
      }),
      getProgressPercent: createGetCOTaskProgressPercentFunc({ noCollectionPhase }),
      onCancel: () => settle(() => failed),
      onFinish: () => settle(() => report(ok(), operation)),
      onAbandon,
    });
    return promise;
  }

  async function applyAtOnce(operation: MailOperation): Promise<CommandResult> {
    return report(await whileBusy(operation.title, operation.apply({ type, ids })), operation);
  }

  /** Conversations reach into other folders: an operation on one takes its sent and filed mail. */
  async function countOtherMails(
    relocation: MailOperation['relocation'],
  ): Promise<EitherResult<number>> {
    if (type === MailItemType.mail || !relocation) return ok(0);
    const selection = queryParams && { queryParams, excludeIds, selectedAt };
    return mailSDK.countMailsOfOtherFolders({ ids, selection, ...relocation });
  }

  async function startRelocation(operation: MailOperation): Promise<CommandResult> {
    const { title, relocation, successText } = operation;
    let { otherMailCount: count } = operation;
    if (count === undefined) {
      const counted = await countOtherMails(relocation);
      if (counted.isErr()) return report(counted, operation);
      count = counted.value;
      if (count > 0) {
        const { isConfirmed } = await confirm({
          title: t('mail.session.otherFolders.confirm', { count }),
          content: t('mail.session.otherFolders.explanation'),
          okText: title,
        });
        if (!isConfirmed) return failed;
      }
    }
    if (count === 0 || !successText) return start(operation);
    const others = t('mail.session.otherFolders.success', { count });
    return start({ ...operation, successText: `${successText} ${others}` });
  }

  async function start(operation: MailOperation): Promise<CommandResult> {
    if (!queryParams && ids.length <= MoveMailBatchLimit) return applyAtOnce(operation);
    const task = createTask(operation);
    return task.isErr() ? report(task, operation) : follow(task.value, operation);
  }

  function run(operation: MailOperation): Promise<CommandResult> {
    if (!operation.relocation) return start(operation);
    // A second click, while the items are on their way out, joins the first.
    const key = JSON.stringify([ids, queryParams, excludeIds, selectedAt, includeIds]);
    const running =
      relocations.current.get(key) ??
      startRelocation(operation).finally(() => relocations.current.delete(key));
    relocations.current.set(key, running);
    return running;
  }

  if (!progress) return { run, countOtherMails, contextHolder: null };
  const { key, onAbandon: _, ...modal } = progress;
  const contextHolder = (
    <Suspense key={key}>
      <TaskProgressModal {...modal} />
    </Suspense>
  );
  return { run, countOtherMails, contextHolder };
}
