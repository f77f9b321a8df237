import { build } from './build';

interface SupplierRow {
  vendorId: number;
  productId: number;
  suppliers: string[];
}

/** Which editions of the program serve which USB models. */
export const supplierDeviceTable: SupplierRow[] = [
  { vendorId: 14502, productId: 10059, suppliers: ['kavri'] },
  { vendorId: 3141, productId: 32982, suppliers: ['kavri'] },
  { vendorId: 3141, productId: 65278, suppliers: ['kavri'] },
];

/** Vendor and product ids that this edition serves; they also are the filters of the HID chooser. */
export const servedModels: HIDDeviceFilter[] = supplierDeviceTable
  .filter((row) => row.suppliers.includes(build.supplier))
  .map(({ vendorId, productId }) => ({ vendorId, productId }));
