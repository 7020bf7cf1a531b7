const corners = `
  attribute vec2 corner;
  varying vec2 place;
  void main() {
    place = vec2(corner.x, 1.0 - corner.y);
    gl_Position = vec4(2.0 * corner - 1.0, 0.0, 1.0);
  }`

const pixels = `
  precision mediump float;
  varying vec2 place;
  uniform sampler2D film;
  uniform mat3 parts;
  uniform vec3 added;
  void main() {
    gl_FragColor = vec4(parts * texture2D(film, place).rgb + added, 1.0);
  }`

/** In pixels: no phone shows more of a film while it is edited. */
const longestSide = 1920

/** Shows what a video shows, in other colours. WebKit computes none for a `<video>` as it paints. */
export class FilmScreen {
  readonly #end = new AbortController()
  #frame = 0
  #program!: WebGLProgram
  #colours: readonly number[] | undefined

  private constructor(
    private readonly video: HTMLVideoElement,
    private readonly gl: WebGLRenderingContext,
  ) {
    const { signal } = this.#end
    this.#build()
    // Phones take the graphics context away while the app is not in front.
    gl.canvas.addEventListener('webglcontextlost', event => event.preventDefault(), { signal })
    gl.canvas.addEventListener('webglcontextrestored', () => this.#build(), { signal })
    video.addEventListener('seeked', () => this.#paint(), { signal })
    this.#follow()
  }

  /** Undefined where the phone has no such graphics. */
  static open(video: HTMLVideoElement, canvas: HTMLCanvasElement): FilmScreen | undefined {
    const gl = canvas.getContext('webgl', { alpha: false, antialias: false })
    return gl ? new FilmScreen(video, gl) : undefined
  }

  /** `colours`: a matrix by rows, whose parts go from 0 to 1. Without one, nothing more is shown. */
  show(colours: readonly number[] | undefined) {
    this.#colours = colours
    this.#paint()
  }

  close() {
    this.#end.abort()
    this.video.cancelVideoFrameCallback(this.#frame)
  }

  #follow() {
    this.#frame = this.video.requestVideoFrameCallback(() => {
      this.#paint()
      this.#follow()
    })
  }

  #build() {
    const { gl } = this
    const program = gl.createProgram()
    for (const [kind, source] of [
      [gl.VERTEX_SHADER, corners],
      [gl.FRAGMENT_SHADER, pixels],
    ] as const) {
      const shader = gl.createShader(kind)!
      gl.shaderSource(shader, source)
      gl.compileShader(shader)
      gl.attachShader(program, shader)
    }
    gl.linkProgram(program)
    // biome-ignore lint/correctness/useHookAtTopLevel: WebGL has such names, too.
    gl.useProgram(program)
    this.#program = program
    gl.bindBuffer(gl.ARRAY_BUFFER, gl.createBuffer())
    gl.bufferData(gl.ARRAY_BUFFER, new Float32Array([0, 0, 1, 0, 0, 1, 1, 1]), gl.STATIC_DRAW)
    const corner = gl.getAttribLocation(program, 'corner')
    gl.enableVertexAttribArray(corner)
    gl.vertexAttribPointer(corner, 2, gl.FLOAT, false, 0, 0)
    gl.bindTexture(gl.TEXTURE_2D, gl.createTexture())
    // Textures whose sides are no powers of two need both of these settings.
    for (const side of [gl.TEXTURE_WRAP_S, gl.TEXTURE_WRAP_T])
      gl.texParameteri(gl.TEXTURE_2D, side, gl.CLAMP_TO_EDGE)
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, gl.LINEAR)
    this.#paint()
  }

  #paint() {
    const { video, gl } = this
    const colours = this.#colours
    if (!colours || video.readyState < HTMLMediaElement.HAVE_CURRENT_DATA) return
    const { videoWidth: width, videoHeight: height } = video
    const scale = Math.min(1, longestSide / Math.max(width, height))
    const { canvas } = gl
    const size = { width: Math.round(width * scale), height: Math.round(height * scale) }
    if (canvas.width !== size.width || canvas.height !== size.height) Object.assign(canvas, size)
    gl.viewport(0, 0, size.width, size.height)
    const part = (row: number, column: number) => colours[5 * row + column]!
    const rows = [0, 1, 2]
    const parts = rows.flatMap(column => rows.map(row => part(row, column)))
    gl.uniformMatrix3fv(gl.getUniformLocation(this.#program, 'parts'), false, parts)
    // Pictures of films are opaque, so the part of the opacity is the same everywhere.
    const added = rows.map(row => part(row, 3) + part(row, 4))
    gl.uniform3fv(gl.getUniformLocation(this.#program, 'added'), added)
    gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGB, gl.RGB, gl.UNSIGNED_BYTE, video)
    gl.drawArrays(gl.TRIANGLE_STRIP, 0, 4)
  }
}
