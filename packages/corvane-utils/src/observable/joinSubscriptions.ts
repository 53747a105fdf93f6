/** Returns one function that ends all of these subscriptions. */
export const joinSubscriptions =
  (...unsubscribes: readonly (() => unknown)[]) =>
  (): void => {
    for (const unsubscribe of unsubscribes) unsubscribe();
  };
