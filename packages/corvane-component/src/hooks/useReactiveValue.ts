import type { ReactiveModel } from 'corvane-utils';
import { useEffect, useState } from 'react';

type ReadableModel<T> = Pick<
  ReactiveModel<unknown, T>,
  'value' | 'isComplete' | 'onUpdate' | 'onComplete'
>;

type Seen<T, Fallback> = {
  model?: ReadableModel<T>;
  value: T | Fallback | undefined;
  isComplete: boolean;
};

/** Follows a reactive model; once it is gone, its last value stays. */
export function useReactiveValue<T>(model: ReadableModel<T>): { value: T; isComplete: boolean };
export function useReactiveValue<T, Fallback = undefined>(
  model: ReadableModel<T> | undefined,
  fallback?: Fallback,
): { value: T | Fallback; isComplete: boolean };
export function useReactiveValue<T, Fallback>(
  model: ReadableModel<T> | undefined,
  fallback?: Fallback,
) {
  const [seen, setSeen] = useState<Seen<T, Fallback>>(() => ({
    model,
    value: model?.value ?? fallback,
    isComplete: model?.isComplete ?? false,
  }));

  useEffect(() => {
    if (!model) return;
    const read = () => {
      const { value, isComplete } = model;
      setSeen((last) =>
        last.model === model && last.value === value && last.isComplete === isComplete
          ? last
          : { model, value, isComplete },
      );
    };
    read();
    const leaveUpdates = model.onUpdate(read);
    const leaveCompletion = model.onComplete(read);
    return () => {
      leaveUpdates();
      leaveCompletion();
    };
  }, [model]);

  const { value, isComplete } = model && seen.model !== model ? model : seen;
  return { value, isComplete };
}
