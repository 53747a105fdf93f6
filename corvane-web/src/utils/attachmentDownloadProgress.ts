import { ReactiveModel, VersionMutex } from 'corvane-utils';

export class AttachmentDownloadProgressReactiveModel extends ReactiveModel<{ percentage: number }> {
  constructor() {
    super({ initValue: { percentage: 0 } });
  }

  override deactivate(): void {
    // It subscribes to nothing.
  }
}

/** Keeps the progress of the newest download of each attachment. */
export function getAttachmentsDownloadProgressTracker() {
  const models = new Map<string, AttachmentDownloadProgressReactiveModel>();
  const versions = new Map<string, VersionMutex>();

  return {
    startTrackNewDownload(attachmentId: string) {
      const version = versions.get(attachmentId) ?? new VersionMutex();
      versions.set(attachmentId, version);
      const ticket = version.update();
      const model = models.get(attachmentId) ?? new AttachmentDownloadProgressReactiveModel();
      models.set(attachmentId, model);
      model.setValue({ percentage: 0 });

      return {
        newestDownloadProgressReactiveModel: model,
        updateProgress(percentage: number): void {
          if (!ticket.isExpired()) model.setValue({ percentage });
        },
        stopTrack(): void {
          if (ticket.isExpired()) return;
          // Expires this download's own ticket, so that a late progress report is ignored.
          version.update();
          models.delete(attachmentId);
          model.setValue({ percentage: 0 });
        },
      };
    },
    getAttachmentNewestDownloadProgressRm: (attachmentId: string) => models.get(attachmentId),
  };
}
