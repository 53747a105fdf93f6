import { observable, type ReadonlyObservable } from 'corvane-utils';

/** Lets only one of several hints show at a time: the earliest that is still registered. */
export class ExclusiveVisibilityManager {
  readonly #elements = observable<readonly { elementId: string }[]>([]);
  #registrations = 0;

  register(): { shouldShowObservable: ReadonlyObservable<boolean>; cleanup: () => void } {
    const elements = this.#elements;
    const element = { elementId: `exclusive-visibility-${++this.#registrations}` };
    elements.setValue([...elements.getValue(), element]);
    return {
      shouldShowObservable: {
        getValue: () => elements.getValue()[0] === element,
        subscribe: (listener) => elements.subscribe(listener),
      },
      cleanup() {
        const registered = elements.getValue();
        if (registered.includes(element)) {
          elements.setValue(registered.filter((other) => other !== element));
        }
      },
    };
  }
}
