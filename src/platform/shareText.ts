/** Saves a text as a file of the device. */
function saveAsFile(text: string, name: string): void {
  const address = URL.createObjectURL(new Blob([text], { type: 'text/plain' }));
  const link = document.createElement('a');
  link.href = address;
  link.download = name;
  link.click();
  URL.revokeObjectURL(address);
}

/** Hands a text over to another app of the device; one that has nothing for that saves it as a file of this name. */
export async function shareText(text: string, name: string): Promise<void> {
  if (!navigator.share) return saveAsFile(text, name);
  try {
    await navigator.share({ title: name, text });
  } catch (error) {
    // Whoever closes it has changed their mind.
    if (!(error instanceof DOMException && error.name === 'AbortError')) throw error;
  }
}
