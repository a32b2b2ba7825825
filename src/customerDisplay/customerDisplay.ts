import { useLanguageStore } from '../i18n/languageStore.ts';
import { buildSettings } from '../platform/buildSettings.ts';
import { customerDisplayModule, type DetectedDisplay } from '../platform/modules/customerDisplay.ts';
import { api } from '../service/api.ts';

const NO_DISPLAY: DetectedDisplay = { available: false, name: '', width: 0, height: 0 };

/**
 * Brings the service's display page up on the screen that faces the customer. The page takes what it shows from the
 * service; nothing of the cart goes to the screen from here.
 */
export class CustomerDisplayController {
  /** Null until the first detection. */
  detectedDisplay: DetectedDisplay | null = null;
  /** Opens the display page; kept once the service gave it. */
  token: string | null = null;
  /** Whether the page was brought up and not taken down since. */
  started = false;

  async detect(): Promise<DetectedDisplay> {
    this.detectedDisplay =
      (await customerDisplayModule
        .get()
        ?.detect()
        .catch(() => null)) ?? NO_DISPLAY;
    return this.detectedDisplay;
  }

  isAvailable(): boolean {
    return this.detectedDisplay?.available === true;
  }

  /** Brings the page up, also anew when it shows already. False when there is no display or the page cannot show. */
  async start(): Promise<boolean> {
    const module = customerDisplayModule.get();
    if (!module) return false;
    const display = this.detectedDisplay ?? (await this.detect());
    if (!display.available) return false;
    try {
      this.token ??= (await api.get<{ token?: string }>('/pos/customer-display/token')).data?.token || null;
      if (!this.token) return false;
      await module.show(displayPageAddress(this.token, display));
      this.started = true;
      return true;
    } catch {
      return false;
    }
  }

  async dismiss(): Promise<void> {
    await customerDisplayModule
      .get()
      ?.dismiss()
      .catch(() => {});
    this.started = false;
  }

  /** Sees to it that the page is up: when the selling screen opens, when the cart changes, after a sale. */
  async idle(): Promise<void> {
    if (!this.started) await this.start();
  }
  update = this.idle;
  thankyou = this.idle;
  previewIdle = this.idle;
}

export const CustomerDisplay = new CustomerDisplayController();

function displayPageAddress(token: string, { width, height }: Pick<DetectedDisplay, 'width' | 'height'>): string {
  const layout = height > width ? 'portrait' : 'landscape';
  const language = useLanguageStore.getState().printLanguage;
  return `${buildSettings().customerDisplay}/display/${encodeURIComponent(token)}?mode=customer-display&layout=${layout}&lang=${language}`;
}
