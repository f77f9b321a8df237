/** An answer: it repeats the header of the request, behind a mark of its own. */
export function answerTo(report: Uint8Array, content: Uint8Array = new Uint8Array()) {
  const answer = new Uint8Array(8 + content.length);
  answer.set(report.subarray(0, 8));
  answer[0] = 0x55;
  answer.set(content, 8);
  return answer;
}
