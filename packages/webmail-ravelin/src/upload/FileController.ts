import { createMixin } from '../class/Mixin.ts';
import { Deferred } from '../deferred/Deferred.ts';
import type { EventTargetMembers } from '../events/eventTarget.ts';
import { Timer, type TimerMembers } from '../timer/Timer.ts';
import type { FileBean } from './FileBean.ts';
import { fileProcessor, type Processor } from './fileProcessor.ts';
import type { QueuedFile } from './QueuedFile.ts';

const timerId = 'UPLOAD';
const tickMs = 200;

export interface FileControllerMembers extends TimerMembers {
  /** The steps of an upload, or a function that returns those for one file. */
  cfg_processsor_list?: Processor<QueuedFile>[] | ((bean: QueuedFile) => Processor<QueuedFile>[]);
  /** Uploads files as soon as they are added. */
  cfg_auto_start?: boolean | 0 | 1 | null;
  startWork(): void;
  /** Whether `startWork` was called for the files that are waiting. */
  isWorkStarted(): boolean;
}

export interface FileControllerHost extends EventTargetMembers {
  isQueueWorking(): boolean;
  getNextWaitingFileBean(): QueuedFile | undefined;
}

declare module '../events/KitEvents.ts' {
  interface KitEvents {
    UploadFileSuccess: FileBean;
    UploadFileError: FileBean;
  }
}

/** A file that nobody sends must not count as uploaded. */
const withoutProcessors = [() => Deferred.createRejectedDeferred({ reason: 'EMPTY_REJECT' })];

const startedControllers = new WeakSet<object>();

/** Uploads the files of a queue, one at a time. */
export const FileController = createMixin<FileControllerMembers, FileControllerHost>({
  mixinName: 'FileController',

  initialize() {
    this.on('AppendFiles', () => {
      if (this.cfg_auto_start) this.startWork();
    });
    this.on('RunTimer', (id) => {
      if (id !== timerId || this.isQueueWorking()) return;
      const bean = this.getNextWaitingFileBean();
      if (!bean) {
        startedControllers.delete(this);
        this.clearTimer(timerId);
        return;
      }
      const { cfg_processsor_list: list = withoutProcessors } = this;
      const processors = typeof list === 'function' ? list.call(this, bean) : list;
      bean.appendWorkDeferred(fileProcessor(bean, processors, this)).then(
        () => void this.fire('UploadFileSuccess', bean),
        () => {
          // A file that was taken out of the queue has no result to report.
          if (!bean.objectDisposed) this.fire('UploadFileError', bean);
        },
      );
    });
  },

  dispose() {
    Timer.dispose?.call(this);
  },

  members: {
    ...Timer.members,

    startWork() {
      startedControllers.add(this);
      this.createTimer(timerId, tickMs);
    },

    isWorkStarted() {
      return startedControllers.has(this);
    },
  },
});
