import { FileBean, type FileBeanConfig } from './FileBean.ts';

/** A file as a form that holds its input, for pages that can't read files. */
export interface FormFile {
  form: HTMLFormElement;
  name: string;
}

export type UploadFile = File | FormFile;

interface QueuedFileConfig extends FileBeanConfig {
  cfg_file: UploadFile;
}

/** A chosen file, with how much of it is uploaded. */
export class QueuedFile extends FileBean {
  static override className = 'QueuedFile';

  declare cfg_file: UploadFile | null;
  declare private loaded: number;

  constructor(config: QueuedFileConfig) {
    super(config);
  }

  override initialize(config: QueuedFileConfig): void {
    super.initialize(config);
    this.loaded = 0;
  }

  getFileName(): string {
    return this.cfg_file?.name ?? '';
  }

  /** 0 when the page can't read it. */
  getFileSize(): number {
    return this.cfg_file && 'size' in this.cfg_file ? this.cfg_file.size : 0;
  }

  getOriginalFile(): UploadFile | null {
    return this.cfg_file;
  }

  getFile(): { originalFile: UploadFile | null } {
    return { originalFile: this.cfg_file };
  }

  override dispose(): void {
    if (this.cfg_file && 'form' in this.cfg_file) this.cfg_file.form.remove();
    super.dispose();
  }

  /** The uploaded part, from 0 to 1. */
  getLoaded(): number {
    return this.loaded;
  }

  setLoaded(fraction: number): void {
    this.loaded = fraction;
    this.getStatusDeferred()?.progress(fraction);
  }
}
