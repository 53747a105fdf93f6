import { open } from 'node:fs/promises';
import { extname } from 'node:path';

/** What people send each other to read, look at or listen to, and archives. */
const openableExtensions = new Set(
  [
    'pdf txt text md log csv tsv rtf json xml yaml yml htm html xhtml epub djvu ps tex',
    'doc docx docm dot dotx odt ott fodt pages wps xls xlsx xlsm xlsb xlt xltx ods ots fods numbers et',
    'ppt pptx pptm pps ppsx pot potx odp otp fodp key dps odg vsd vsdx pub mpp one xps oxps ofd',
    'eml msg ics ifb vcf',
    'jpg jpeg jpe jfif png gif bmp webp avif heic heif tif tiff svg ico psd ai eps dwg dxf raw cr2 nef',
    'mp3 m4a aac ogg oga opus flac wav wma aif aiff amr mid midi',
    'mp4 m4v mov avi mkv webm wmv mpg mpeg 3gp ogv',
    'zip rar 7z tar gz tgz bz2 tbz2 xz txz zst',
  ].flatMap((names) => names.split(' ')),
);

const programStarts = ['MZ', '\x7fELF', '#!'];
const launcher = /^[ \t]*\[Desktop Entry\]/m;
const inspectedBytes = 4096;

/**
 * Whether a file from a sender can be handed to the system's program for it. The system may judge a
 * file by its content, so neither the name nor the content may be that of a program.
 */
export async function isSafeToOpen(filePath: string): Promise<boolean> {
  if (!openableExtensions.has(extname(filePath).slice(1).toLowerCase())) return false;
  const file = await open(filePath);
  try {
    const { buffer, bytesRead } = await file.read(Buffer.alloc(inspectedBytes), 0, inspectedBytes);
    const start = buffer.toString('latin1', 0, bytesRead);
    // Comments and empty lines may precede the heading of a launcher.
    return !(programStarts.some((mark) => start.startsWith(mark)) || launcher.test(start));
  } finally {
    await file.close();
  }
}
