export interface SelectFilesOptions {
  multiple: boolean;
  /** Lower-case extensions without their dots. */
  accept?: readonly string[];
  openDirectory?: boolean;
}

/** Opens the system's file dialog. Resolves to an empty array when it is cancelled. */
export function selectFiles({
  multiple,
  accept = [],
  openDirectory = false,
}: SelectFilesOptions): Promise<File[]> {
  const input = Object.assign(document.createElement('input'), {
    type: 'file',
    hidden: true,
    multiple,
    accept: accept.map((extension) => `.${extension}`).join(',') || '*',
    webkitdirectory: openDirectory,
  });
  input.dataset.layoutIgnoreClick = '1';

  // The dialog itself does not filter the files of a directory.
  const isAccepted = ({ name }: File) =>
    !openDirectory ||
    accept.length === 0 ||
    accept.includes(name.slice(name.lastIndexOf('.') + 1).toLowerCase());

  return new Promise((resolve) => {
    const finish = (files: File[]) => {
      input.onchange = null;
      input.oncancel = null;
      input.remove();
      resolve(files);
    };
    input.onchange = () => finish([...(input.files ?? [])].filter(isAccepted));
    input.oncancel = () => finish([]);
    document.body.append(input);
    input.click();
  });
}
