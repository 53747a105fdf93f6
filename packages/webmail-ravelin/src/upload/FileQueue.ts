/*
 * Keeps an uploader's files as an ordered list of beans, held outside the host in a WeakMap. New
 * files are checked by extension, may push out older beans, and are then announced with
 * `AppendFiles`, which the controller can answer by starting its timer. On each tick the
 * controller asks whether a bean is working and, if not, which one waits first. The list is
 * replaced and not changed in place, so a list that was handed out stays intact while beans are
 * removed.
 */
import { createMixin } from '../class/Mixin.ts';
import type { EventTargetMembers } from '../events/eventTarget.ts';
import { QueuedFile, type UploadFile } from './QueuedFile.ts';

export interface FileQueueMembers {
  /** Holds one choice at a time, whose files are uploaded in turn. */
  cfg_single_upload?: boolean | 0 | 1 | null;
  /** New files replace those that were chosen before. */
  cfg_remove_exist_bean?: boolean | 0 | 1 | null;
  /** In lower case; all by default. */
  cfg_allow_ext_names?: readonly string[] | null;
  appendUploadFiles(files: Iterable<UploadFile> | ArrayLike<UploadFile>): void;
  removeAllFiles(): void;
  getFileBeans(): QueuedFile[];
  isQueueWorking(): boolean;
  getNextWaitingFileBean(): QueuedFile | undefined;
}

interface FileQueueHost extends EventTargetMembers {
  isWorkStarted(): boolean;
}

/** Files that the uploader doesn't take. */
export interface RefusedFiles {
  reason: 'EXT_NAME_REJECT';
  fileNames: string[];
}

declare module '../events/KitEvents.ts' {
  interface KitEvents {
    AppendFiles: QueuedFile[];
    AppendFilesError: RefusedFiles;
    AfterRemoveAllFile: undefined;
  }
}

const beansByQueue = new WeakMap<object, QueuedFile[]>();

export const FileQueue = createMixin<FileQueueMembers, FileQueueHost>({
  mixinName: 'FileQueue',

  initialize() {
    beansByQueue.set(this, []);
  },

  dispose() {
    // The beans are disposed directly and not through `removeBeans`, so no `AfterRemoveAllFile` is
    // fired here. The list goes last because `getFileBeans` reads it.
    for (const bean of this.getFileBeans()) bean.dispose();
    beansByQueue.delete(this);
  },

  members: {
    appendUploadFiles(files) {
      const { cfg_allow_ext_names: allowedExtNames } = this;
      // `Object.groupBy` leaves out a group without members, hence the two defaults.
      const { accepted = [], refused = [] } = Object.groupBy(Array.from(files), ({ name }) =>
        !allowedExtNames || allowedExtNames.includes(getFileExtName(name)) ? 'accepted' : 'refused',
      );
      if (refused.length > 0) {
        const fileNames = refused.map(({ name }) => name);
        this.fire('AppendFilesError', { reason: 'EXT_NAME_REJECT', fileNames });
      }
      if (accepted.length === 0) return;
      // This comes before the new beans exist, so it can't remove them, and `AfterRemoveAllFile`
      // is fired ahead of `AppendFiles`.
      if (this.cfg_single_upload || this.cfg_remove_exist_bean) removeReplaced(this);
      const beans = accepted.map((file) => new QueuedFile({ cfg_file: file }));
      beansByQueue.set(this, [...this.getFileBeans(), ...beans]);
      this.fire('AppendFiles', beans);
    },

    removeAllFiles() {
      removeBeans(this, this.getFileBeans());
    },

    getFileBeans() {
      return beansByQueue.get(this) ?? [];
    },

    isQueueWorking() {
      return this.getFileBeans().some((bean) => bean.isWorking());
    },

    getNextWaitingFileBean() {
      return this.getFileBeans().find((bean) => bean.isWaiting());
    },
  },
});

type Queue = FileQueueMembers & FileQueueHost;

/** Files whose upload the user has started are uploaded, whatever is chosen later. */
function removeReplaced(queue: Queue): void {
  const isStarted = queue.isWorkStarted();
  removeBeans(
    queue,
    queue.getFileBeans().filter((bean) => bean.isFinished() || !isStarted),
  );
}

function removeBeans(queue: Queue, removed: QueuedFile[]): void {
  if (removed.length === 0) return;
  const remaining = queue.getFileBeans().filter((bean) => !removed.includes(bean));
  // The shorter list is stored before the beans are disposed, because disposing rejects their
  // status and whoever is told then should no longer find them in the queue.
  beansByQueue.set(queue, remaining);
  for (const bean of removed) bean.dispose();
  if (remaining.length === 0) queue.fire('AfterRemoveAllFile');
}

function getFileExtName(fileName: string): string {
  // Takes what follows the last dot: `b.PNG` and `b.tar.PNG` both give `png`.
  return /\.([^.]*)$/.exec(fileName)?.[1]?.toLowerCase() ?? '';
}
