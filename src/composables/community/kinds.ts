/*
 * Gathers the kinds in the order in which their tabs appear.
 */
import { gif } from './gif';
import type { CommunityKind } from './kind';
import { led } from './led';
import { tft } from './tft';

export const communityKinds: CommunityKind[] = [tft, gif, led] as CommunityKind[];
