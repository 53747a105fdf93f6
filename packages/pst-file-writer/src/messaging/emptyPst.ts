/** The nodes and folders that every file of this writer has. */
export const UNICODE_EMPTY_PST = {
  nodeIds: {
    messageStore: 0x21,
    nameToIdMap: 0x61,
    rootFolder: 0x122,
    searchManagementQueue: 0x1e1,
    searchActivityList: 0x201,
    searchDomain: 0x261,
    spamSearchFolder: 0x2223,
    spamSearchUpdateQueue: 0x2226,
    spamSearchCriteria: 0x2227,
    spamSearchContents: 0x2230,
    ipmSubTree: 0x8022,
    searchRoot: 0x8042,
    deletedItems: 0x8062,
  },
  folderNames: {
    rootFolder: '',
    ipmSubTree: 'Top of Personal Folders',
    searchRoot: 'Search Root',
    deletedItems: 'Deleted Items',
    spamSearchFolder: 'SPAM Search Folder 2',
  },
  templateNodeIds: {
    hierarchy: 0x60d,
    contents: 0x60e,
    associatedContents: 0x60f,
    searchContents: 0x610,
    attachment: 0x671,
    recipient: 0x692,
  },
} as const;
