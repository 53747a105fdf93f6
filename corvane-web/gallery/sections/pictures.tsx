import { assetsResolver, resolveFileTypeImageSrcPath } from '#web/service/assets/index.ts';
import { Specimen, Specimens } from '../Specimen.tsx';

export const title = 'Pictures and file types';

const pictures = [
  'image/emptyShiningBox.png',
  'image/emptyShiningBox-dark.png',
  'image/encrypted.png',
  'image/search.png',
  'image/success.svg',
  'image/loading.gif',
  'image/mailListLoading.gif',
  'image/logo/ent_dark.png',
  'image/logo/ent_light.png',
] as const;

const fileTypes =
  'folder docx xlsx pptx pdf txt png psd dwg mp3 mp4 zip html eml xmind ttf unknown'.split(' ');

export function Section() {
  return (
    <>
      <Specimens title="File types">
        {fileTypes.map((fileType) => (
          <Specimen key={fileType} label={fileType}>
            <div style={{ display: 'flex', alignItems: 'end', gap: 8 }}>
              {[16, 32].map((size) => (
                <img
                  key={size}
                  alt={fileType}
                  src={resolveFileTypeImageSrcPath(fileType)}
                  width={size}
                />
              ))}
            </div>
          </Specimen>
        ))}
      </Specimens>
      <Specimens title="Pictures">
        {pictures.map((path) => (
          <Specimen key={path} label={path}>
            <img alt="" src={assetsResolver.resolve(path)} />
          </Specimen>
        ))}
      </Specimens>
    </>
  );
}
