import type { Reporter } from '@playwright/test/reporter';

/** Prints what the measurements say, and what went wrong. */
export default class TimesReporter implements Reporter {
  onStdOut(text: string | Buffer): void {
    process.stdout.write(text);
  }
  onTestEnd(_test: unknown, { errors }: { errors: { stack?: string; message?: string }[] }): void {
    for (const error of errors) console.error(error.stack ?? error.message);
  }
}
