import { build } from '@/config/build';
import { getSupplierInfo } from '@/services/api/account';
import { dataOf } from '@/services/api/request';

type Supplier = { id: number; userename: string };
let known: Promise<Supplier | undefined> | undefined;

/** How the maker's service knows the supplier of this build. Asked once; a failure is asked again. */
export function loadSupplier(): Promise<Supplier | undefined> {
  known ??= getSupplierInfo(build.supplier)
    .then((answer) => dataOf(answer).list[0])
    .catch((error: unknown) => {
      known = undefined;
      throw error;
    });
  return known;
}
