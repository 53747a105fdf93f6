let tabIndex = 100;
let idNumber = 1;

/** Counters for the whole page. */
export const generator = {
  id: () => `ravelin_${idNumber++}`,
  tabIndex: () => tabIndex++,
};
