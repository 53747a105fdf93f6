/*
 * Asks the caller for an image address, downloads the image and turns it into a data URL, which
 * becomes the background behind the children. Until that has succeeded once, the component renders
 * null.
 */
import { blobToDataUrl } from 'corvane-utils/dom';
import { type CSSProperties, type ReactNode, useEffect, useState } from 'react';

/**
 * An empty string means that there is no usable image; a rejected request goes on to the caller.
 */
async function loadImage(getImageUrl: GetImageUrl): Promise<string> {
  const { result } = await getImageUrl();
  if (!result) return '';
  const response = await fetch(result);
  if (!response.ok) return '';
  const image = await blobToDataUrl(await response.blob());
  return image.isOk() ? image.value : '';
}

type GetImageUrl = () => Promise<{ result?: string }>;

const cover: CSSProperties = {
  position: 'absolute',
  inset: 0,
  display: 'block',
  width: '100%',
  height: '100%',
};

/** Shows its content over a watermark, and nothing without one. */
export function DarkWaterMark({
  getImageUrl,
  mode,
  style,
  children,
}: {
  getImageUrl: GetImageUrl;
  /** "child" covers the positioned parent. */
  mode?: string;
  style?: CSSProperties;
  children?: ReactNode;
}) {
  const [image, setImage] = useState('');
  // The effect depends on the function's identity, so an inline getImageUrl would load again
  // whenever the parent renders.
  useEffect(() => {
    let isCurrent = true;
    loadImage(getImageUrl).then(
      (loaded) => {
        // An empty result leaves an earlier image in place, and a late one from a replaced
        // getImageUrl is dropped.
        if (isCurrent && loaded) setImage(loaded);
      },
      // Without its watermark the content stays hidden.
      () => undefined,
    );
    return () => {
      isCurrent = false;
    };
  }, [getImageUrl]);

  if (!image) return null;
  const backgroundImage = `url("${image}")`;
  return (
    <div
      style={
        mode === 'child' ? { ...cover, backgroundImage, ...style } : { ...style, backgroundImage }
      }
    >
      {children}
    </div>
  );
}
