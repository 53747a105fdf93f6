import type { BasicError } from 'corvane-err-utils';
import { VersionMutex } from 'corvane-utils';
import { unavailableFileError } from '../attachments/fileSnapshots.ts';
import type { MailAttachmentUploader } from '../attachments/MailAttachmentUploader.ts';
import type { Backup, BackupStorage, LocalFileSnapshot } from './backupStorage.ts';

/** A busy disk must not keep a mail or event from leaving. */
export const longestBackupMs = 300;

/** The second attempt leaves out the files that can't be read any more, and the last one all. */
const lastAttempt = 3;

/** Larger files are copied only once the service can't be had. Until then, they are being uploaded. */
const maxQuickCopySize = 10 * 1024 * 1024;

/** A file that changed on disk can't be read again, but an earlier backup may hold its bytes. */
const leaveOutContent = ({ content: _, ...snapshot }: LocalFileSnapshot): LocalFileSnapshot => ({
  ...snapshot,
  keepsStoredContent: true,
  error: snapshot.error ?? unavailableFileError,
});

/**
 * Writes and removes the local backup of one mail or event that is being written. Of overlapping
 * calls, only the latest counts.
 */
export class BackupWriter<Content extends object> {
  /** Whether the store may hold a backup under this id, or is about to. */
  exists: boolean;
  /** Whether the backup may have the only copy of a file. */
  #holdsFiles: boolean;

  readonly #getStorage: () => Promise<BackupStorage<Backup & Content>>;
  #id: string;
  readonly #onResult: (error: BasicError | undefined) => void;
  readonly #mutex = new VersionMutex();

  constructor(
    getStorage: () => Promise<BackupStorage<Backup & Content>>,
    options: {
      id: string;
      exists: boolean;
      /** Nothing but the user's own save brings the files to the service. */
      holdsFiles?: boolean;
      onResult: (error: BasicError | undefined) => void;
    },
  ) {
    this.#getStorage = getStorage;
    this.#id = options.id;
    this.exists = options.exists;
    this.#holdsFiles = options.exists || options.holdsFiles === true;
    this.#onResult = options.onResult;
  }

  /** Goes on with the backup of an earlier editor. */
  takeOver(id: string): void {
    this.#id = id;
    this.exists = true;
    this.#holdsFiles = true;
  }

  /** An urgent one doesn't copy the files that a saved draft has. */
  async save(
    content: Content & Pick<Backup, 'awaitsSave'>,
    uploader: MailAttachmentUploader,
    { attempt = 1, isUrgent = false }: { attempt?: number; isUrgent?: boolean } = {},
  ): Promise<void> {
    const ticket = this.#mutex.update();
    // An earlier backup has copied its files already.
    const skipsUploads = isUrgent && !this.exists;
    this.exists = true;
    const snapshots = await uploader.getFileSnapshots();
    const storage = await this.#getStorage();
    if (ticket.isExpired()) return;

    this.#holdsFiles ||= !content.awaitsSave;
    const needsCopy = (file: LocalFileSnapshot) =>
      file.content &&
      attempt < lastAttempt &&
      !(skipsUploads && file.uploadedAttachmentId) &&
      (this.#holdsFiles || file.size <= maxQuickCopySize);
    const item = {
      ...content,
      id: this.#id,
      savedTime: Date.now(),
      localFiles: snapshots.map((file) => (needsCopy(file) ? file : leaveOutContent(file))),
    };
    const written = await storage.set(item);
    if (ticket.isExpired()) return;
    // A file may have vanished before its bytes were copied, or be too large for the disk. That must
    // not cost the text its backup.
    const hasContent = item.localFiles.some((file) => file.content);
    if (written.isErr() && hasContent) {
      return this.save(content, uploader, { attempt: attempt + 1, isUrgent });
    }
    this.#onResult(written.isErr() ? written.value : undefined);
  }

  /** Also stops every backup that is still being prepared. */
  async remove(): Promise<void> {
    const ticket = this.#mutex.update();
    this.#onResult(undefined);
    if (!this.exists) return;
    const storage = await this.#getStorage();
    if (ticket.isExpired()) return;
    const removed = await storage.delete(this.#id);
    if (removed.isErr()) console.error('Failed to remove a local backup.', removed.value);
    else if (!ticket.isExpired()) this.exists = false;
  }

  /** Leaves the backup to the list of local drafts. */
  async close(): Promise<void> {
    const ticket = this.#mutex.update();
    const storage = await this.#getStorage();
    const item = await storage.get(this.#id);
    if (item.isOk() && !ticket.isExpired()) {
      await storage.set({ ...item.value, isClosed: true, awaitsSave: false });
    }
  }
}
