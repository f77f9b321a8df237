import { join } from 'node:path';
import { readPageFile } from './pageFiles.ts';
import type { Host, Platform } from './platform.ts';

const scheme = 'configurator';

/** The packaged page has a scheme of its own, so that no other local file shares its origin or its storage. */
export const packagedPage = `${scheme}://app/index.html`;

/** Must run before the platform is ready. */
export function registerPageScheme({ protocol }: Platform) {
  protocol.registerSchemesAsPrivileged([
    { scheme, privileges: { standard: true, secure: true, supportFetchAPI: true, stream: true } },
  ]);
}

export function servePackagedPage({ platform, root, trust }: Host) {
  platform.protocol.handle(scheme, async (request) => {
    if (!trust.isTrustedOrigin(request.url)) return new Response(null, { status: 404 });
    const { status, headers, body } = await readPageFile(
      join(root, 'dist', 'page'),
      new URL(request.url).pathname,
    );
    return new Response(body, { status, headers });
  });
}
