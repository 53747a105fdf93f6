/** A file that a request carries: by its path on this machine, as a `File`, or by its content. */
export type EnvironmentRelatedFile =
  | { type: 'path'; path: string }
  | { type: 'file'; file: File }
  | { type: 'bytes'; name: string; content: Uint8Array<ArrayBuffer> };
