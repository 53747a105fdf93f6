import { type ComponentProps, type Ref, useImperativeHandle, useRef } from 'react';

export interface ClickInterceptContainerHandle {
  /** Lets one click through to the elements around. */
  click: () => void;
}

export interface ClickInterceptContainerProps
  extends Pick<ComponentProps<'div'>, 'className' | 'style' | 'children'> {
  ref?: Ref<ClickInterceptContainerHandle>;
}

/** Keeps clicks inside from reaching an enclosing menu, which would close, until told otherwise. */
export function ClickInterceptContainer({ ref, ...others }: ClickInterceptContainerProps) {
  const container = useRef<HTMLDivElement>(null);
  const letsThrough = useRef(false);

  useImperativeHandle(ref, () => ({
    click: () => {
      letsThrough.current = true;
      container.current?.click();
      letsThrough.current = false;
    },
  }));

  return (
    // biome-ignore lint/a11y: it handles no click of its own, it only stops those of its content.
    <div
      {...others}
      ref={container}
      onClick={(event) => {
        if (!letsThrough.current || event.target !== event.currentTarget) event.stopPropagation();
      }}
    />
  );
}
