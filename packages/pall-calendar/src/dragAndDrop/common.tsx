import type { ComponentType, ReactNode } from 'react';
import { NoopWrapper } from '../defaultComponents.tsx';
import type { Components, EventContext, ViewComponents } from '../types.ts';
import { wrapAccessor } from '../utils/accessors.ts';

/** A preview carries its range in these fields, whatever the owner's events use. */
export const dragAccessors = {
  start: wrapAccessor<object, Date>('start'),
  end: wrapAccessor<object, Date>('end'),
};

/** Renders a preview like the event itself, except that it can't be grabbed or selected. */
export function getPreviewContext<E extends object>(context: EventContext<E>): EventContext<E> {
  return {
    getters: context.getters,
    localizer: context.localizer,
    accessors: { ...context.accessors, ...dragAccessors },
    components: { ...context.components, eventWrapper: NoopWrapper },
  };
}

/** Puts the owner's wrapper, if there is one, around ours. Both receive the same props. */
export function nest<Props extends { children: ReactNode }>(
  Outer: ComponentType<Props> | undefined,
  Inner: ComponentType<Props>,
): ComponentType<Props> {
  if (!Outer) return Inner;
  return (props) => (
    <Outer {...props}>
      <Inner {...props} />
    </Outer>
  );
}

type Wrappers<E> = Pick<
  ViewComponents<E>,
  'eventWrapper' | 'eventContainerWrapper' | 'weekWrapper'
>;

export function mergeComponents<E>(
  components: Components<E> | undefined,
  wrappers: Wrappers<E>,
): Components<E> {
  return {
    ...components,
    eventWrapper: nest(components?.eventWrapper, wrappers.eventWrapper),
    eventContainerWrapper: nest(components?.eventContainerWrapper, wrappers.eventContainerWrapper),
    weekWrapper: nest(components?.weekWrapper, wrappers.weekWrapper),
  };
}
