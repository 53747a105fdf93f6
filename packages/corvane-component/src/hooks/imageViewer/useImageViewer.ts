import {
  type CSSProperties,
  type PointerEvent,
  useCallback,
  useRef,
  useState,
  type WheelEvent,
} from 'react';
import {
  getTransformText,
  InitialTransformData,
  type Point,
  pan,
  RotationStep,
  ScaleExponentStep,
  zoom,
} from './transformData.ts';

const containerStyle: CSSProperties = {
  display: 'flex',
  alignItems: 'center',
  justifyContent: 'center',
  width: '100%',
  height: '100%',
  overflow: 'hidden',
  cursor: 'grab',
  touchAction: 'none',
};

const middle = { x: 0, y: 0 };
const wheelNotch = 100;

/**
 * Zooms, turns and moves an image: `containerProps` belong on the element around it, `imageProps`
 * on the image itself.
 */
export function useImageViewer() {
  const [data, setData] = useState(InitialTransformData);
  const dragged = useRef<Point>(undefined);

  const zoomIn = useCallback(() => setData((last) => zoom(last, ScaleExponentStep, middle)), []);
  const zoomOut = useCallback(() => setData((last) => zoom(last, -ScaleExponentStep, middle)), []);
  const reset = useCallback(() => setData(InitialTransformData), []);
  const rotate = useCallback(
    () => setData((last) => ({ ...last, rotation: (last.rotation + RotationStep) % 360 })),
    [],
  );

  const containerProps = {
    style: containerStyle,
    onPointerDown(event: PointerEvent<HTMLElement>) {
      if (event.button !== 0) return;
      event.currentTarget.setPointerCapture(event.pointerId);
      dragged.current = { x: event.clientX, y: event.clientY };
    },
    onPointerMove(event: PointerEvent<HTMLElement>) {
      if (!dragged.current) return;
      const distance = {
        x: event.clientX - dragged.current.x,
        y: event.clientY - dragged.current.y,
      };
      dragged.current = { x: event.clientX, y: event.clientY };
      setData((last) => pan(last, distance));
    },
    onLostPointerCapture() {
      dragged.current = undefined;
    },
    onWheel(event: WheelEvent<HTMLElement>) {
      const box = event.currentTarget.getBoundingClientRect();
      const at = {
        x: event.clientX - box.left - box.width / 2,
        y: event.clientY - box.top - box.height / 2,
      };
      const exponent = (-event.deltaY / wheelNotch) * ScaleExponentStep;
      setData((last) => zoom(last, exponent, at));
    },
  };

  const imageStyle: CSSProperties = {
    maxWidth: '100%',
    maxHeight: '100%',
    transform: getTransformText(data),
  };
  const imageProps = { style: imageStyle, draggable: false };

  return { transformData: data, zoomIn, zoomOut, rotate, reset, containerProps, imageProps };
}
