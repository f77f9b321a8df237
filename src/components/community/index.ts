import { defineAsyncComponent } from 'vue';

/** Comes with its forms once a page has something to share. */
export const ShareDialog = defineAsyncComponent(() => import('./ShareDialog.vue'));
