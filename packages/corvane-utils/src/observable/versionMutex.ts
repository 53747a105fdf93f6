/** Belongs to one load: tells whether a later one has started since. */
export interface VersionTicket {
  isExpired: () => boolean;
}

/** Lets the owner of overlapping loads keep only the response of the latest one. */
export class VersionMutex {
  version = 0;

  /** Starts a new version: every earlier ticket expires. */
  update(): VersionTicket {
    this.version += 1;
    const taken = this.version;
    return { isExpired: () => this.version !== taken };
  }
}
