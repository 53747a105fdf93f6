/** A file that a request carries: by its path on this machine, or as a page holds it. */
export type EnvironmentRelatedFile = { type: 'path'; path: string } | { type: 'file'; file: File };
