/** The pictures of the application, drawn as vectors whatever their names end in. */
type AssetPath =
  | 'image/emptyShiningBox-dark.png'
  | 'image/emptyShiningBox.png'
  | 'image/encrypted.png'
  | 'image/loading.gif'
  | 'image/logo/ent_dark.png'
  | 'image/logo/ent_light.png'
  | 'image/mailListLoading.gif'
  | 'image/search.png'
  | 'image/success.svg'
  | `image/filetypes/${string}`;

const files = import.meta.glob<string>('./image/**/*.svg', {
  eager: true,
  query: '?url',
  import: 'default',
});

export const assetsResolver = {
  /** Returns the absolute URL of a picture, which holds in frames too. */
  resolve(path: AssetPath | `/${AssetPath}`): string {
    const file = files[`./${path.replace(/^\//, '').replace(/\.\w+$/, '.svg')}`];
    if (!file) throw new Error(`There is no asset ${path}`);
    return new URL(file, import.meta.url).href;
  },
};
