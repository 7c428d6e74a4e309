/*
 * Paints finished ImGui pictures through its OpenGL 3 backend, with a letter texture of its own.
 * `show` paints a whole picture; `show_next` asks `m_changes` what differs, has `show_part`
 * repaint those rectangles on the kept canvas and copies that to the window. The public methods
 * first make their own ImGui context current, and the private ones rely on it. GLFW has to be
 * started and its hints set before there is a window, and so before a Renderer.
 */
#include "gui/renderer.h"

#include "gui/inside.h"

#include <GL/gl.h>
#include <GL/glext.h>
#include <GLFW/glfw3.h>

#include <backends/imgui_impl_opengl3.h>
#include <utility>
#include <vector>

namespace tendora {

Renderer::Renderer(Context& context) : m_context(context)
{
    ImGui::SetCurrentContext(context.inside().toolkit);
    // Left to itself, the toolkit uploads the letters in four colours: at scale 2, some 50 MB that take longer than
    // all the rest. So it prepares itself with none of ours.
    ImFontAtlas none;
    // `none` lives only in this constructor, so the real atlas must be back in place before it
    // ends. The device objects are created right here because the backend would otherwise make
    // them at its first frame, from the real atlas.
    ImFontAtlas* const ours = std::exchange(ImGui::GetIO().Fonts, &none);
    ImGui_ImplOpenGL3_Init("#version 150");
    ImGui_ImplOpenGL3_CreateDeviceObjects();
    ImGui_ImplOpenGL3_DestroyFontsTexture();
    ImGui::GetIO().Fonts = ours;
    upload_letters();
}

Renderer::~Renderer()
{
    ImGui::SetCurrentContext(m_context.inside().toolkit);
    glDeleteTextures(1, &m_letters);
    ImGui_ImplOpenGL3_Shutdown();
}

/// White, as opaque as the letters' one colour says.
void Renderer::upload_letters()
{
    // A texel of 128 is thus read as (1, 1, 1, 0.5), which the shader tints with the text's
    // colour.
    constexpr GLint white[] = {GL_ONE, GL_ONE, GL_ONE, GL_RED};
    ImFontAtlas& atlas = *ImGui::GetIO().Fonts;
    unsigned char* pixels = nullptr;
    int width = 0;
    int height = 0;
    atlas.GetTexDataAsAlpha8(&pixels, &width, &height);
    glGenTextures(1, &m_letters);
    glBindTexture(GL_TEXTURE_2D, m_letters);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteriv(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_RGBA, white);
    // Rows are one byte per pixel without padding; at the default alignment of 4, a width not
    // divisible by 4 would shear the letters.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_R8, width, height, 0, GL_RED, GL_UNSIGNED_BYTE, pixels);
    atlas.SetTexID(reinterpret_cast<ImTextureID>(std::uintptr_t{m_letters}));
    // The texture has its own copy by now; `pixels` must not be used after this.
    atlas.ClearTexData();
}

void Renderer::show()
{
    ImGui::SetCurrentContext(m_context.inside().toolkit);
    const auto part = [](std::uint8_t value) { return static_cast<float>(value) / 255; };
    glClearColor(part(color::panel.r), part(color::panel.g), part(color::panel.b), 1);
    glClear(GL_COLOR_BUFFER_BIT);
    ImGui_ImplOpenGL3_RenderDrawData(ImGui::GetDrawData());
}

void Renderer::show_part(Rect part)
{
    ImDrawData& picture = *ImGui::GetDrawData();
    std::vector<ImVec4> clips;
    const auto for_each_command = [&](auto change) {
        for (int i = 0; i < picture.CmdListsCount; ++i)
            for (ImDrawCmd& command : picture.CmdLists[i]->CmdBuffer)
                change(command.ClipRect);
    };
    // Saves each clip before narrowing it. They are put back in the same order below, or the next
    // part would be cut against this one and come out empty.
    for_each_command([&](ImVec4& clip) {
        clips.push_back(clip);
        const Rect cut = part.common({{clip.x, clip.y}, {clip.z, clip.w}});
        clip = {cut.min.x, cut.min.y, cut.max.x, cut.max.y};
    });
    // The clips don't bind `glClear` in `show`, but the scissor does. It counts from the bottom:
    // in a height of 400, a part from y 100 to 150 starts at 400 - 150 = 250.
    glEnable(GL_SCISSOR_TEST);
    glScissor(static_cast<int>(part.min.x), static_cast<int>(picture.DisplaySize.y - part.max.y),
              static_cast<int>(part.width()), static_cast<int>(part.height()));
    show();
    glDisable(GL_SCISSOR_TEST);
    for_each_command([clip = clips.begin()](ImVec4& changed) mutable { changed = *clip++; });
}

bool Renderer::show_next(bool uncovered)
{
    ImGui::SetCurrentContext(m_context.inside().toolkit);
    const ImDrawData& picture = *ImGui::GetDrawData();
    const int width = static_cast<int>(picture.DisplaySize.x);
    const int height = static_cast<int>(picture.DisplaySize.y);
    const std::vector<Rect> changed = m_changes.since_last(picture);
    // An uncovered window without changes gets past this, paints no part and is filled from the
    // canvas again.
    if (changed.empty() && !uncovered)
        return false;
    if (!m_kept || m_kept->width() != width || m_kept->height() != height)
        m_kept = std::make_unique<Canvas>(width, height);
    if (!m_kept->usable()) {
        show();
        return true;
    }
    {
        // In a block of its own, so that painting on the canvas has ended before `copy` runs.
        const PaintOn kept(*m_kept);
        for (const Rect& part : changed)
            show_part(part);
    }
    m_kept->copy();
    return true;
}

void Renderer::set_fonts(Fonts& fonts)
{
    ImGui::SetCurrentContext(m_context.inside().toolkit);
    // Must come before `upload_letters`, which overwrites the texture's name.
    glDeleteTextures(1, &m_letters);
    m_context.inside().fonts = &fonts;
    ImGui::GetIO().Fonts = &fonts.atlas();
    upload_letters();
    // Equal draw commands now look different, so comparing with the last picture would leave old
    // letters on the canvas.
    m_changes.forget();
}

bool start_glfw(std::string& problem)
{
    // The outcome is kept, so a failed start isn't tried again.
    static const bool started = glfwInit() == GLFW_TRUE;
    if (started)
        return true;
    const char* description = nullptr;
    glfwGetError(&description);
    problem = description ? description : "";
    return false;
}

void ask_for_opengl()
{
    // Clears hints left from an earlier window. Version 3.2 goes with the "#version 150" shaders
    // above.
    glfwDefaultWindowHints();
    glfwWindowHint(GLFW_CONTEXT_VERSION_MAJOR, 3);
    glfwWindowHint(GLFW_CONTEXT_VERSION_MINOR, 2);
    glfwWindowHint(GLFW_OPENGL_PROFILE, GLFW_OPENGL_CORE_PROFILE);
}

} // namespace tendora
