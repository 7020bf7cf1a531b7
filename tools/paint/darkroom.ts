/** One picture to take: a scene, its size, and how the light is developed. */
export interface Shot {
  /**
   * Only a path: `take` does not read it, but gets the text of the shader as its own argument.
   */
  scene: string
  width: number
  height: number
  /** Rays for each pixel; without it, as many as the scene's kind needs. */
  exposures?: number
  /**
   * Sent as floats, one to four numbers each, so the scene has to declare them as float, vec2,
   * vec3 or vec4.
   */
  uniforms?: Record<string, number | number[]>
  /** How much brighter it is developed. */
  gain?: number
  /** How much the bright places shine into the dark ones, 0 to 1. */
  glow?: number
  /** How much darker the corners are, 0 to 1. */
  rim?: number
}

/**
 * The shape of what `setUp` leaves in the page as the global `darkroom`.
 */
export interface Darkroom {
  /**
   * Takes one picture. `most` is the size in bytes to aim for, as WebP; undefined gives a PNG.
   * `data` is base64 without the prefix of a data address, and `small` is a copy 32 pixels wide,
   * four numbers (RGBA) for each pixel.
   */
  take(
    shot: Shot,
    fragment: string,
    most: number | undefined,
  ): { data: string; small: { pixels: number[]; width: number; height: number } }
}

/** Runs in the page: exposes a scene ray by ray, cleans it and develops it. */
export function setUp({ clean, develop }: { clean: string; develop: string }) {
  // One canvas and one context serve all shots; `take` gives them a new size each time.
  const canvas = document.createElement('canvas')
  // The drawing is kept, for it is read after it was drawn. Smoothing of edges would gain nothing,
  // as one triangle covers the whole picture.
  const gl = canvas.getContext('webgl2', { preserveDrawingBuffer: true, antialias: false })
  // Asking for an extension also switches it on. The first allows drawing into 32-bit float
  // textures, the second allows adding up in them.
  if (!gl?.getExtension('EXT_color_buffer_float') || !gl.getExtension('EXT_float_blend'))
    throw new Error('This Chromium cannot add up light (WebGL 2 with float blending).')
  // Linked programs by their whole source text, so that a scene taken again, and the two shaders
  // for cleaning and developing, are compiled once.
  const programs = new Map<string, WebGLProgram>()

  function program(fragment: string): WebGLProgram {
    let made = programs.get(fragment)
    if (made) return made
    made = gl!.createProgram()
    // Three corners worked out from the vertex number, without a buffer: (-1, -1), (3, -1) and
    // (-1, 3) make a triangle that contains the whole visible square from -1 to 1.
    const vertex =
      '#version 300 es\nvoid main() { gl_Position = vec4(vec2[3](vec2(-1), vec2(3, -1), vec2(-1, 3))[gl_VertexID], 0, 1); }'
    for (const [kind, text] of [
      [gl!.VERTEX_SHADER, vertex],
      [gl!.FRAGMENT_SHADER, fragment],
    ] as const) {
      const shader = gl!.createShader(kind)!
      gl!.shaderSource(shader, text)
      gl!.compileShader(shader)
      if (!gl!.getShaderParameter(shader, gl!.COMPILE_STATUS))
        throw new Error(
          gl!
            .getShaderInfoLog(shader)!
            .replace(/ERROR: \d+:(\d+)/g, (all, line) => `${all}\n  ${text.split('\n')[line - 1]}\n`),
        )
      gl!.attachShader(made, shader)
    }
    gl!.linkProgram(made)
    if (!gl!.getProgramParameter(made, gl!.LINK_STATUS)) throw new Error(gl!.getProgramInfoLog(made)!)
    // Kept only after linking has worked; a source that failed is compiled anew, and fails anew,
    // at the next try.
    programs.set(fragment, made)
    return made
  }

  // Makes a program the current one and sets its uniforms. It returns the program so that the
  // caller can look up further uniforms, such as `exposure`.
  function load(fragment: string, uniforms: Record<string, number | number[]>) {
    const chosen = program(fragment)
    // biome-ignore lint/correctness/useHookAtTopLevel: WebGL's word, no hook
    gl!.useProgram(chosen)
    for (const [name, value] of Object.entries(uniforms)) {
      // Null for a name that the shader does not use; WebGL then ignores the value, so a shader
      // need not use all that it is offered.
      const place = gl!.getUniformLocation(chosen, name)
      const values = typeof value === 'number' ? [value] : value
      // The count of numbers chooses the call: 0.2 goes through uniform1fv, [0.1, -0.1, 0.8]
      // through uniform3fv.
      gl![`uniform${values.length as 1 | 2 | 3 | 4}fv`](place, values)
    }
    return chosen
  }

  // A float texture with a single level. NEAREST is needed, because the usual filter expects
  // smaller levels, and 32-bit floats cannot be smoothed without a further extension.
  function sheet(width: number, height: number) {
    const made = gl!.createTexture()
    gl!.bindTexture(gl!.TEXTURE_2D, made)
    gl!.texStorage2D(gl!.TEXTURE_2D, 1, gl!.RGBA32F, width, height)
    gl!.texParameteri(gl!.TEXTURE_2D, gl!.TEXTURE_MIN_FILTER, gl!.NEAREST)
    gl!.texParameteri(gl!.TEXTURE_2D, gl!.TEXTURE_MAG_FILTER, gl!.NEAREST)
    return made
  }

  // Leaves the new framebuffer bound, so what is drawn next goes into these sheets: output 0 of
  // the shader into the first, output 1 into the second. Without drawBuffers only the first would
  // be written.
  function aim(sheets: WebGLTexture[]) {
    const frame = gl!.createFramebuffer()
    gl!.bindFramebuffer(gl!.FRAMEBUFFER, frame)
    const places = sheets.map((made, i) => {
      gl!.framebufferTexture2D(gl!.FRAMEBUFFER, gl!.COLOR_ATTACHMENT0 + i, gl!.TEXTURE_2D, made, 0)
      return gl!.COLOR_ATTACHMENT0 + i
    })
    gl!.drawBuffers(places)
    return frame
  }

  /** The light of all rays: of traced scenes cleaned of its grain, of flat ones as it is. */
  function expose(shot: Shot, fragment: string): Float32Array {
    const { width, height } = shot
    // Decided by this exact text in the source; a scene that spells the declaration differently is
    // treated as flat.
    const traced = fragment.includes('out vec4 paint')
    const exposures = shot.exposures ?? (traced ? 12 : 5)
    // A flat scene has the film only. The other three names are then undefined, whatever the cast
    // says, and must stay unused outside the cleaning loop, which flat scenes skip.
    const sheets = Array.from({ length: traced ? 4 : 1 }, () => sheet(width, height))
    const [film, surfaces, paints, spare] = sheets as [WebGLTexture, WebGLTexture, WebGLTexture, WebGLTexture]
    const frames = [aim(sheets.slice(0, 3))]
    gl!.clearColor(0, 0, 0, 0)
    gl!.clear(gl!.COLOR_BUFFER_BIT)
    const exposed = load(fragment, { size: [width, height], ...shot.uniforms })
    const exposure = gl!.getUniformLocation(exposed, 'exposure')
    gl!.enable(gl!.BLEND)
    // Adds each exposure to the former ones, so the sheets hold sums, not averages.
    gl!.blendFunc(gl!.ONE, gl!.ONE)
    const pixel = new Float32Array(4)
    for (let i = 0; i < exposures; i++) {
      gl!.uniform1f(exposure, i)
      gl!.drawArrays(gl!.TRIANGLES, 0, 3)
      gl!.readPixels(0, 0, 1, 1, gl!.RGBA, gl!.FLOAT, pixel) // waits for the ray, so that no task grows too long
    }
    // From here on a pass has to replace what its sheet holds; with blending left on, it would be
    // added.
    gl!.disable(gl!.BLEND)
    let from = film
    let to = spare
    // A shader must not read the sheet it draws into, so film and spare change places after each
    // pass. Four passes go to spare, film, spare, film; surfaces and paints are only read. The
    // number of exposures goes along, because these sheets still hold sums.
    for (const reach of traced ? [1, 2, 4, 8] : []) {
      frames.push(aim([to]))
      const cleaner = load(clean, { exposures, reach, last: reach === 8 ? 1 : 0 })
      for (const [i, [name, made]] of [
        ['film', from] as const,
        ['surfaces', surfaces] as const,
        ['paints', paints] as const,
      ].entries()) {
        gl!.activeTexture(gl!.TEXTURE0 + i)
        gl!.bindTexture(gl!.TEXTURE_2D, made)
        // Set here and not through `load`, which sends floats: a sampler takes its unit as an
        // integer.
        gl!.uniform1i(gl!.getUniformLocation(cleaner, name), i)
      }
      gl!.drawArrays(gl!.TRIANGLES, 0, 3)
      ;[from, to] = [to, from]
    }
    // The loop ends on unit 2, but `take` binds the negative to the active unit, and a sampler
    // that nobody sets reads unit 0.
    gl!.activeTexture(gl!.TEXTURE0)
    const sum = new Float32Array(width * height * 4)
    // Reads the framebuffer that was aimed last: the film of a flat scene, or the result of the
    // last cleaning pass.
    gl!.readPixels(0, 0, width, height, gl!.RGBA, gl!.FLOAT, sum)
    if (!traced) for (let i = 0; i < sum.length; i++) sum[i]! /= exposures
    for (const frame of frames) gl!.deleteFramebuffer(frame)
    for (const made of sheets) gl!.deleteTexture(made)
    return sum
  }

  const take: Darkroom['take'] = (shot, fragment, most) => {
    const { width, height } = shot
    // The viewport does not follow the canvas by itself. It also fits the sheets, which have the
    // same size.
    canvas.width = width
    canvas.height = height
    gl!.viewport(0, 0, width, height)
    const sum = expose(shot, fragment)
    const negative = gl!.createTexture()
    gl!.bindTexture(gl!.TEXTURE_2D, negative)
    // Half floats, because these can be smoothed and given smaller levels, which the two lines
    // below rely on.
    gl!.texImage2D(gl!.TEXTURE_2D, 0, gl!.RGBA16F, width, height, 0, gl!.RGBA, gl!.FLOAT, sum)
    gl!.generateMipmap(gl!.TEXTURE_2D)
    gl!.texParameteri(gl!.TEXTURE_2D, gl!.TEXTURE_MIN_FILTER, gl!.LINEAR_MIPMAP_LINEAR)
    gl!.texParameteri(gl!.TEXTURE_2D, gl!.TEXTURE_WRAP_S, gl!.CLAMP_TO_EDGE)
    gl!.texParameteri(gl!.TEXTURE_2D, gl!.TEXTURE_WRAP_T, gl!.CLAMP_TO_EDGE)
    // Null is the canvas itself, from which the finished picture is read.
    gl!.bindFramebuffer(gl!.FRAMEBUFFER, null)
    const { gain = 1, glow = 0, rim = 0 } = shot
    load(develop, { size: [width, height], gain, glow, rim })
    gl!.drawArrays(gl!.TRIANGLES, 0, 3)
    gl!.deleteTexture(negative)

    // Keeps the proportions, with at least one row: 1080 × 1350 becomes 32 × 40, and 1800 × 600
    // becomes 32 × 11.
    const small = new OffscreenCanvas(32, Math.max(1, Math.round((32 * height) / width)))
    const paper = small.getContext('2d')!
    paper.imageSmoothingQuality = 'high'
    paper.drawImage(canvas, 0, 0, small.width, small.height)
    const pixels = paper.getImageData(0, 0, small.width, small.height).data
    let address = canvas.toDataURL('image/png')
    if (most !== undefined) {
      // Tries 0.94, 0.90 and so on down to 0.42, until the picture fits. Four letters of base64
      // stand for three bytes, hence the 0.75. If even the last try is too big, it is returned all
      // the same.
      let quality = 0.94
      do {
        address = canvas.toDataURL('image/webp', quality)
        quality -= 0.04
      } while (address.length * 0.75 > most && quality > 0.4)
    }
    return {
      data: address.slice(address.indexOf(',') + 1),
      small: { pixels: [...pixels], width: small.width, height: small.height },
    }
  }

  Object.assign(globalThis, { darkroom: { take } })
}
