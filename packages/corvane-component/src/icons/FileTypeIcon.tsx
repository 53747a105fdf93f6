import {
  AttachmentLightFilledIcon,
  ImageLightFilledIcon,
  PDFLightFilledIcon,
} from './drawn/pallIcons.ts';

const images = new Set(['jpg', 'jpeg', 'png', 'gif', 'bmp', 'webp', 'svg']);

function chooseIcon(extension: string) {
  if (extension === 'pdf') return PDFLightFilledIcon;
  return images.has(extension) ? ImageLightFilledIcon : AttachmentLightFilledIcon;
}

/** Shows what kind of file an extension (without its dot) stands for. */
export function FileTypeIcon({ extension = '', size = 16 }: { extension?: string; size?: number }) {
  const Icon = chooseIcon(extension.toLowerCase());
  return <Icon size={size} />;
}
