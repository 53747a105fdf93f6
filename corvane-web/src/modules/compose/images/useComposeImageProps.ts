import type { MailEditorProps } from '#web/modules/editor/index.ts';

export type ComposeImageProps = Pick<
  MailEditorProps,
  | 'uploadImage'
  | 'imageSrcTransformer'
  | 'copyEditorImages'
  | 'onImageCopyError'
  | 'plugins'
  | 'onEditorReady'
>;

/** How the compose editor uploads, shows, copies and drags images. Keep the result memoized. */
export function useComposeImageProps(): ComposeImageProps {
  return noImageServices;
}

const noImageServices: ComposeImageProps = {};
