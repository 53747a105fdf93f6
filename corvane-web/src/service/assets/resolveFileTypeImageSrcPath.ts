import { assetsResolver } from './assetsResolver.ts';

const fileTypesByPicture: Readonly<Record<string, string>> = {
  archive: '7z img iso rar zip',
  audio: 'mp3 wav wma',
  code: 'htm html reg xml',
  design: 'ai cdr psd sketch',
  document: 'doc docx pages rtf wps',
  folder: 'folder',
  font: 'ttc ttf',
  image: 'bmp emf gif heic heif ico jpeg jpg png raw svg tif tiff webp wmf',
  mail: 'eml',
  mindmap: 'xmind',
  model: 'dwg dxf stp',
  pdf: 'pdf',
  sheet: 'csv numbers xls xlsb xlsm xlsx',
  slides: 'key ppt pptx',
  text: 'txt',
  video: 'avi divx mkv mov mp4 mpg qt rmvb swf',
};

const pictureByFileType = new Map(
  Object.entries(fileTypesByPicture).flatMap(([picture, types]) =>
    types.split(' ').map((type) => [type, picture] as const),
  ),
);

/** The picture of a file type: an extension without its dot, or "folder". */
export function resolveFileTypeImageSrcPath(fileType = ''): string {
  const picture = pictureByFileType.get(fileType.toLowerCase()) ?? 'other';
  return assetsResolver.resolve(`image/filetypes/${picture}.svg`);
}
