interface ChoosingParams<Choice> {
  onChoosing?: (choice: Choice | undefined) => void;
}

/**
 * Shows a dialog that reports what is being chosen in it. Once it has closed, it reports undefined, and
 * nothing that ends later, such as a lookup.
 */
export async function showChoosing<Choice, Params extends ChoosingParams<Choice>, Result>(
  show: (params: Params) => Promise<Result>,
  params: Params & ChoosingParams<Choice>,
): Promise<Result> {
  let isOpen = true;
  const result = await show({
    ...params,
    onChoosing: (choice: Choice | undefined) => isOpen && params.onChoosing?.(choice),
  });
  isOpen = false;
  params.onChoosing?.(undefined);
  return result;
}
