/** The net drive, and stored items of any kind. */
export interface DriveRequests {
  MMSSaveMimeItem(parameters: {
    storageOwner: string;
    storageType: string;
    /** The item as JSON; its fields depend on the storage type. */
    itemData: string;
  }): { data?: { id: string } };
  DriveQueryFileList(parameters: {
    storageOwner: string;
    storageType: string;
    /** The conditions as JSON text. */
    query: string;
    offset?: string;
    length: string;
    /** For the temporary file space, which is listed from page to page. */
    cursor?: string;
  }): {
    dataList?: DriveFileItem[];
    displayQueryTime?: string;
    nextCursor?: string;
    hasMore?: boolean;
    total?: number;
  };
}

/** A file or folder of the net drive. */
export interface DriveFileItem {
  id: string;
  /** The file's name. */
  subject: string;
  size: number;
  clientExtraInfo: { encFullDisplayTime?: string };
  /** Milliseconds until the file expires. */
  remainTime?: number;
  expiresInSeconds?: number;
  neverExpires?: boolean;
  owner: string;
  parentId: string;
  path: string;
  isDir: boolean;
  creator?: { displayName: string; displayEmail: string };
}
