import { Deferred } from '../deferred/Deferred.ts';

/** The image of a clipboard item as a data URL. */
export function readClipboardImage(item: DataTransferItem): Deferred<string> {
  const reading = new Deferred<string>();
  const file = item.getAsFile();
  if (!file) return reading.reject();
  const reader = new FileReader();
  reader.onload = () => reading.resolve(String(reader.result));
  reader.onerror = () => reading.reject();
  reader.onabort = () => reading.reject();
  reader.readAsDataURL(file);
  return reading;
}
