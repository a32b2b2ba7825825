interface PhotoLimits {
  maxWidth: number;
  maxHeight: number;
  /** From 0 to 1. */
  quality: number;
}

function chooseFile(): Promise<File | undefined> {
  return new Promise((resolve) => {
    const input = Object.assign(document.createElement('input'), { type: 'file', accept: 'image/*', hidden: true });
    const end = () => {
      input.remove();
      resolve(input.files?.[0]);
    };
    input.onchange = end;
    input.oncancel = end;
    // Outside the page it may be cleared away while the user still looks for the picture.
    document.body.append(input);
    input.click();
  });
}

async function scaled(file: File, { maxWidth, maxHeight, quality }: PhotoLimits): Promise<string> {
  const picture = new Image();
  picture.src = URL.createObjectURL(file);
  try {
    await picture.decode();
    const { naturalWidth: width, naturalHeight: height } = picture;
    const scale = Math.min(1, maxWidth / width, maxHeight / height);
    const canvas = document.createElement('canvas');
    canvas.width = Math.max(1, Math.round(width * scale));
    canvas.height = Math.max(1, Math.round(height * scale));
    const drawing = canvas.getContext('2d');
    if (!drawing) throw new Error('no canvas');
    // What is transparent would print black.
    drawing.fillStyle = '#fff';
    drawing.fillRect(0, 0, canvas.width, canvas.height);
    drawing.drawImage(picture, 0, 0, canvas.width, canvas.height);
    return canvas.toDataURL('image/jpeg', quality);
  } finally {
    URL.revokeObjectURL(picture.src);
  }
}

/**
 * Lets the user choose a photo of the device, only right after a tap. Answers it within these limits as a "data:"
 * address; null when none was chosen. Rejects when the file is no picture.
 */
export async function pickPhoto(limits: PhotoLimits): Promise<string | null> {
  const file = await chooseFile();
  return file ? scaled(file, limits) : null;
}
