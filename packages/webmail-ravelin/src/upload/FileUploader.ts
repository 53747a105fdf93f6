/*
 * Joins events, a queue and a controller in one object: the queue fires `AppendFiles`, and the
 * controller answers by starting the timer that takes waiting files from the queue.
 */
import { createClass } from '../class/createClass.ts';
import { extend } from '../class/extend.ts';
import { eventTarget } from '../events/eventTarget.ts';
import { FileController, type FileControllerMembers } from './FileController.ts';
import { FileQueue, type FileQueueMembers } from './FileQueue.ts';

export type FileUploaderConfig = Partial<
  Pick<FileControllerMembers, 'cfg_auto_start' | 'cfg_processsor_list'> &
    Pick<FileQueueMembers, 'cfg_allow_ext_names' | 'cfg_remove_exist_bean' | 'cfg_single_upload'>
>;

/** Uploads files as soon as they are added, unless `cfg_auto_start` is 0. */
export class FileUploader extends createClass({
  Implements: [eventTarget, FileQueue, FileController],
}) {
  static override className = 'FileUploader';

  constructor(config: FileUploaderConfig = {}) {
    // `extend` keeps what `config` already holds, so a caller's 0 survives.
    super(extend(config, { cfg_auto_start: 1 as const }));
  }
}
