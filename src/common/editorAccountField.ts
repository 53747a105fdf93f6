export const editorAccountField = '__corvane_editor';
const field = /^\?__corvane_editor=(?:v1|[\da-f-]{36})\.[^&#]+(?:&|$)/;

/** Names an account in the URL of an editor's image, so that the main process can add its token. */
export function addEditorAccount(url: URL, accountId: string): void {
  const rest = url.search && `&${url.search.slice(1)}`;
  url.search = `?${editorAccountField}=v1.${encodeURIComponent(accountId)}${rest}`;
}

export function removeEditorAccount(url: URL): void {
  url.search = url.search.replace(field, '');
}

export function readEditorAccount({ search, searchParams }: URL): string | undefined {
  const value = field.test(search) ? searchParams.get(editorAccountField) : null;
  return value?.slice(value.indexOf('.') + 1);
}
