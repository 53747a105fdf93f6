/** The header's slot for the global search box. */
export function SearchArea() {
  return null;
}
