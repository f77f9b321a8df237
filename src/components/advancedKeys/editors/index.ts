import type { Component } from 'vue';
import type { AdvancedType } from '@/config/deviceConfig';
import Cb from './cb.vue';
import Dks from './dks.vue';
import End from './end.vue';
import Mpt from './mpt.vue';
import Mt from './mt.vue';
import Rs from './rs.vue';
import Socd from './socd.vue';
import Tgl from './tgl.vue';

/** Each takes a `frame` of the layout, which stands around the editor's own controls. */
export const advancedEditors: Record<AdvancedType, Component> = {
  RS: Rs,
  SOCD: Socd,
  DKS: Dks,
  MT: Mt,
  TGL: Tgl,
  CB: Cb,
  END: End,
  MPT: Mpt,
};
