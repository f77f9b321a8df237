import { build } from '@/config/build';

const relative = (path: string) => path.replace(/^\//, '');

export const getAssetUrl = (path: string) => `./assets/${relative(path)}`;

/** A file of one brand's folder; without a folder, of the supplier that the program is built for. */
export const getBrandAssetUrl = (path: string, folder: string = build.supplier) =>
  getAssetUrl(`${folder}/${relative(path)}`);

export const getSupplierAssetUrl = (path: string) => getBrandAssetUrl(path);

/** Address of the supplier's logo, where there is a place for pictures. */
export const logoUrl = build.pictureUrl && `${build.pictureUrl}/logo/${build.supplier}/logo.png`;
