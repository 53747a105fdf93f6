import { type CSSProperties, type ReactNode, useLayoutEffect, useRef } from 'react';
import { aiGradientId, createAiGradientDefinition, ensurePageAiGradient } from './aiGradient.ts';

/** Paints the icon inside it in the assistant's gradient. */
export function AiIconSvgGradientWrapper({
  children,
  style,
}: {
  children?: ReactNode;
  style?: CSSProperties;
}) {
  const box = useRef<HTMLDivElement>(null);

  useLayoutEffect(() => {
    const svg = box.current?.querySelector('svg');
    if (!svg || svg.querySelector(`#${aiGradientId}`)) return;
    ensurePageAiGradient();
    svg.prepend(createAiGradientDefinition());
    for (const shape of svg.querySelectorAll('[fill]')) {
      shape.setAttribute('fill', `url(#${aiGradientId})`);
    }
  }, []);

  return (
    <div
      ref={box}
      style={{ ...style, display: 'flex', alignItems: 'center', justifyContent: 'center' }}
    >
      {children}
    </div>
  );
}
