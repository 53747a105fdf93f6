import { type ReactNode, useEffect, useState } from 'react';
import { useImageViewer } from '../../hooks/imageViewer/useImageViewer.ts';
import { RotateIcon, ZoomInIcon, ZoomOriginalIcon, ZoomOutIcon } from '../../icons/index.ts';
import { PreviewActionItem } from './Header.tsx';
import { PreviewNotice } from './UnsupportedPreview.tsx';

export interface ImagePreviewTexts {
  zoomInText: string;
  zoomOutText: string;
  zoomOriginalText: string;
  rotateText: string;
  /** Shown when the image cannot be loaded. */
  loadFailedText: string;
}

interface ImagePreviewProps extends ImagePreviewTexts {
  src: string;
  name: string;
  /** Receives the buttons for the header; must keep its identity. */
  setActions: (actions: ReactNode) => void;
}

/** An image that can be zoomed, rotated and dragged. */
export function ImagePreview(props: ImagePreviewProps) {
  const { src, name, setActions, zoomInText, zoomOutText, zoomOriginalText, rotateText } = props;
  const { zoomIn, zoomOut, reset, rotate, containerProps, imageProps } = useImageViewer();
  const [hasFailed, setHasFailed] = useState(false);

  useEffect(() => {
    if (hasFailed) return;
    const actions = [
      [zoomOutText, ZoomOutIcon, zoomOut],
      [zoomInText, ZoomInIcon, zoomIn],
      [zoomOriginalText, ZoomOriginalIcon, reset],
      [rotateText, RotateIcon, rotate],
    ] as const;
    setActions(
      actions.map(([title, Icon, onClick]) => (
        <PreviewActionItem key={title} title={title} icon={<Icon size={20} />} onClick={onClick} />
      )),
    );
    return () => setActions(null);
  }, [
    hasFailed,
    setActions,
    zoomInText,
    zoomOutText,
    zoomOriginalText,
    rotateText,
    zoomIn,
    zoomOut,
    reset,
    rotate,
  ]);

  if (hasFailed) return <PreviewNotice role="alert">{props.loadFailedText}</PreviewNotice>;
  return (
    <div {...containerProps}>
      <img {...imageProps} src={src} alt={name} onError={() => setHasFailed(true)} />
    </div>
  );
}
