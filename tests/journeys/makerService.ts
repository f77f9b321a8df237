/*
 * Answers the requests of a page from memory in place of a web service. `attach` routes everything
 * below the address to one handler, which logs the request, waits if its path is held, fails if
 * the service is down, and then tries stored files, attachment storage and the API paths in that
 * order. Tests fill the library with `share`, change the public fields to provoke refusals, and
 * read the lists afterwards to see what the page sent. API answers have status 200 even for a
 * refusal; `code` is 1 for success and 0 for refusal.
 */
import type { Page, Route } from '@playwright/test';

const ADDRESS = '/maker';

interface Item {
  id: number;
  type: number;
  file_name: string;
  file_description: string;
  file_json: string[];
  device_model: string;
  user: { nickname: string; avatar?: string };
  created_at: string;
  likes: number;
  /**
   * Either 0 or 1; `give` flips it and moves `likes` along with it.
   */
  is_likes: number;
  download_count: number;
}

/** The maker's web service as the program knows it: one account, and a library that grows by what is shared. */
export class MakerService {
  isDown = false;
  password = 'secret1';
  /** Another one means that everybody has to sign in anew. */
  token = 'token-of-the-session';
  /** What was asked, as `METHOD /path`. */
  readonly asked: string[] = [];
  readonly items: Item[] = [];
  readonly files = new Map<string, string>();
  readonly downloads: Item[] = [];
  /** What players told the maker, field by field. */
  readonly feedback: [field: string, value: string][][] = [];
  refusesFeedback = false;

  /** Answers to this path wait until they are let go. */
  #held = '';
  #letGo = Promise.resolve();

  /**
   * Takes the path without the address in front, such as `/api/user/login`, and returns the
   * function that lets its answers go. Only one path is held at a time. A second call replaces the
   * path, but requests already waiting still need the function of the first call. Once let go,
   * later requests to the path pass at once.
   */
  hold(path: string) {
    this.#held = path;
    let letGo = () => {};
    // The promise runs its callback immediately, so the function returned below is already the
    // real resolver.
    this.#letGo = new Promise((resolve) => (letGo = resolve));
    return letGo;
  }

  readonly query = `service=${ADDRESS}`;

  async attach(page: Page) {
    await page.route(`**${ADDRESS}/**`, (route) => this.#answer(route));
  }

  /**
   * The given fields are spread last and win over the defaults. A string is stored as it is, so a
   * test can share content that isn't valid JSON.
   */
  share(item: Partial<Item> & { type: number }, content: unknown) {
    const id = this.items.length + 1;
    const path = `${ADDRESS}/files/${id}.json`;
    this.files.set(path, typeof content === 'string' ? content : JSON.stringify(content));
    this.items.push({
      id,
      file_name: `Item ${id}`,
      file_description: '',
      file_json: [path],
      device_model: 'Screens 84',
      user: { nickname: 'Ada' },
      created_at: '2026-12-01 12:00:00',
      likes: 3,
      is_likes: 0,
      download_count: 0,
      ...item,
    });
  }

  #stored = 0;

  /** The storage of attachments takes whoever has a signature; large files come in slices. */
  #store(route: Route, query: URLSearchParams) {
    // Starting a sliced upload (`uploads`) gets an upload id; the answer for a slice carries an
    // ETag made from its part number.
    if (!query.has('X-Amz-Signature')) return route.fulfill({ status: 403 });
    const body = query.has('uploads') ? '<UploadId>one</UploadId>' : '';
    return route.fulfill({ headers: { ETag: `"${query.get('partNumber')}"` }, body });
  }

  async #answer(route: Route) {
    const request = route.request();
    const { pathname, searchParams } = new URL(request.url());
    const path = pathname.slice(ADDRESS.length);
    // Logged before any waiting or failing, so held and failed requests are listed too.
    this.asked.push(`${request.method()} ${path}`);
    if (path === this.#held) await this.#letGo;
    // Checked after the wait, so `isDown` may still be changed while a request is held.
    if (this.isDown) return route.fulfill({ status: 503, json: {} });
    const file = this.files.get(pathname);
    // Files are found by the full path, address included. Comparing with undefined lets an empty
    // file be served as well.
    if (file !== undefined) return route.fulfill({ contentType: 'application/json', body: file });

    if (path.startsWith('/storage/')) return this.#store(route, searchParams);

    const succeed = (data: unknown = null) => route.fulfill({ json: { code: 1, msg: '', data } });
    const refuse = (msg: string) => route.fulfill({ json: { code: 0, msg, data: null } });
    const body = () => request.postDataJSON() as Record<string, string & number>;
    const isSignedIn = (await request.headerValue('token')) === this.token;
    const user = { id: 7, username: 'ada', nickname: 'Ada', email: 'ada@example.org', avatar: '' };

    switch (path) {
      case '/api/supplier/index':
        return succeed({ list: [{ id: 5, userename: 'kavri' }] });
      case '/api/user/email_code':
      case '/api/user/retrieve_password':
      case '/api/user/new_register':
        return succeed();
      case '/api/user/login':
        return body().password === this.password
          ? succeed({ userinfo: { ...user, token: this.token } })
          : refuse('Wrong password');
      case '/api/user/member':
        return isSignedIn ? succeed({ userinfo: user }) : refuse('Sign in first');
      case '/api/user/newresetpwd':
        // The old password is searched for anywhere in the raw body, whatever form the fields
        // have. Afterwards, signing in takes `another1`.
        if (!isSignedIn || !request.postData()?.includes(this.password)) return refuse('Wrong password');
        this.password = 'another1';
        return succeed();
      case '/api/fileinfo/index':
      case '/api/fileinfo/download_record': {
        const rows = (path.endsWith('index') ? this.items : this.downloads).filter(
          ({ type }) => String(type) === searchParams.get('type'),
        );
        const [page, limit] = [Number(searchParams.get('page')), Number(searchParams.get('limit'))];
        // Pages count from 1: page 2 with a limit of 10 gives rows 10 to 19. `total` counts all
        // rows of the type, not just this page.
        const shown = rows.slice((page - 1) * limit, page * limit);
        // Copies the rows, so that hiding the likes from someone signed out leaves the library
        // itself unchanged.
        const data = shown.map((row) => ({ ...row, is_likes: isSignedIn ? row.is_likes : 0 }));
        return succeed({ list: { data, total: rows.length } });
      }
      case '/api/fileinfo/give':
      case '/api/fileinfo/download': {
        const item = this.items.find(({ id }) => id === body().fileinfo_id);
        if (!isSignedIn || !item) return refuse('Sign in first');
        if (path.endsWith('download')) this.downloads.push(item);
        else {
          // Needs the old flag, so it comes before the flip: 3 likes with flag 0 become 4 with 1,
          // and the next call leads back to 3 with 0.
          item.likes += item.is_likes ? -1 : 1;
          item.is_likes = 1 - item.is_likes;
        }
        return succeed();
      }
      case '/api/common/upload': {
        // The content of a multipart body begins after the first blank line and runs to the last
        // boundary; `[^]` matches line breaks too.
        const content = request.postData()?.match(/\r\n\r\n([^]*)\r\n--/)?.[1] ?? '';
        const address = `${ADDRESS}/files/upload-${this.files.size}.json`;
        this.files.set(address, content);
        return succeed({ fullurl: address });
      }
      case '/api/fileinfo/add': {
        const shared = body() as unknown as Item;
        // Here the sender's fields come first, so the id, author and counters set by the service
        // win over them.
        this.items.push({
          ...shared,
          id: this.items.length + 1,
          user: { nickname: 'Ada' },
          created_at: '2026-12-25 12:00:00',
          likes: 0,
          is_likes: 0,
          download_count: 0,
        });
        return succeed();
      }
      case '/api/feedbacks/type/list':
        return succeed({
          list: [
            { id: 3, text: 'feedback_device_keyboard' },
            { id: 4, text: 'feedback_device_mouse' },
          ],
        });
      // The key begins with the address, without its slash, and the host is that of the request.
      // An upload sent there, say to `maker/storage/1.png`, therefore comes back to this handler
      // and reaches `#store`.
      case '/api/common/cos':
        return succeed({
          secret_id: 'id',
          secret_key: 'key',
          security_token: 'token',
          start_time: 0,
          expired_time: 2 ** 31,
          bucket: 'feedback',
          region: 'north',
          key: `${ADDRESS.slice(1)}/storage/${++this.#stored}.${searchParams.get('ext')}`,
          protocol: 'http',
          host: new URL(request.url()).host,
        });
      case '/api/feedbacks/feedback/add': {
        if (this.refusesFeedback) return refuse('Full');
        // Matches only parts whose name is followed directly by the blank line, so a file part
        // with a filename and content type is left out. The lazy match ends each value at its own
        // boundary.
        const fields = request.postData()!.matchAll(/name="([^"]+)"\r\n\r\n([^]*?)\r\n--/g);
        this.feedback.push([...fields].map(([, field, value]) => [field!, value!]));
        return succeed();
      }
      default:
        return route.fulfill({ status: 404, json: {} });
    }
  }
}
